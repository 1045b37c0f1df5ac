/*
 * Keeps one table of beans, sorted on first use, and carries out their making, starting and
 * replacing. Initialize first makes the instances, then awaits their initializers in order, and
 * runs the post-initializers only when none of those answered false. The table holds each
 * instance, while place puts a raw pointer to it into the slot that AutoWired reads, so both must
 * change together. A raised generation tells AutoWiredAll to fetch its list again.
 */
#include "game/base/BeanContainer.hpp"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Log.hpp"

namespace {
// Kind by kind, this is the order in which beans are made and started. A bean that stands nowhere here comes
// last of its kind, by name.
constexpr const char* startOrder[] = {
    // Modules
    "AtlasPooler", "WdSpritePooler",
    // Services
    "GoPooler", "ImageLoaderService", "SettingService", "SoundService", "StringBundleService", "TimeService",
    "RuleService", "AccountService", "AdsService", "AnalyticsService", "EnvironmentService", "NativeService",
    "OAuthService", "WdHistoryService", "WdAreaService", "WdArtifactService", "WdBuildingService",
    "WdDropItemService", "WdDropMaterialService", "WdEnemyService", "WdHeroService", "WdItemService",
    "WdMaterialService", "WdNpcService", "WdObjectService", "WdPetService", "WdQuestService",
    "WdResourceService", "WdRewardService", "WdSkillService", "WdPlayerService", "WdScriptService",
    "WorldSaveService", "WorldService", "WdInputService", "PzTubeService",
    // Repositories
    "WdActionHistoryRepository", "WdPlayHistoryRepository", "WdPlaySummaryRepository", "WdAreaRepository",
    "WdArtifactRepository", "WdBuildingBpRepository", "WdBuildingRepository", "WdDropItemRepository",
    "WdDropMaterialRepository", "WdEnemyRepository", "WdHeroRepository", "WdItemRepository",
    "WdBagMaterialRepository", "WdChestMaterialRepository", "WdNpcRepository", "WdObjectRepository",
    "WdPetRepository", "WdQuestRepository", "WdResourceRepository", "WdPlayerRepository",
    "WdScriptLogRepository", "WorldRepository",
    // Controllers
    "App"};

// A name that isn't in the list gives the list's length, one past the last index, so such beans
// tie behind the listed ones and the name decides among them.
int orderOf(const BeanInfo& bean) {
    return int(std::find(std::begin(startOrder), std::end(startOrder), bean.name) - std::begin(startOrder));
}

struct Table {
    std::vector<BeanInfo> beans;
    bool sorted = false, ready = false;
};
/// Never destroyed: the program may end in the middle of anything.
Table& table() {
    static Table& t = *new Table;
    return t;
}

std::vector<BeanInfo>& beans() {
    Table& t = table();
    if (!t.sorted) {
        std::sort(t.beans.begin(), t.beans.end(), [](const BeanInfo& a, const BeanInfo& b) {
            return std::tuple(a.kind, orderOf(a), a.name) < std::tuple(b.kind, orderOf(b), b.name);
        });
        t.sorted = true;
    }
    return t.beans;
}

// A std::exception from make is logged and leaves the instance null, so the next request tries
// again. When a constructor uses another bean, that one is made within this call and skipped when
// its own turn comes.
void makeInstance(BeanInfo& bean) {
    if (bean.instance) return;
    try {
        bean.instance = bean.make();
    } catch (const std::exception& e) {
        log::error(e.what());
    }
    if (!bean.instance) log::error("null instance: " + bean.name);
    bean.place(bean.instance);
    ++BeanContainer::generation;
}

void readyBeans() {
    auto& all = beans();
    // Every pair is compared, since sorting by kind first can leave equal names apart.
    for (size_t i = 0; i + 1 < all.size(); ++i)
        for (size_t j = i + 1; j < all.size(); ++j)
            if (all[i].name == all[j].name) throw std::logic_error("two beans are named " + all[i].name);
    for (BeanInfo& bean : all) makeInstance(bean);
}
}  // namespace

void BeanContainer::add(BeanInfo bean) {
    table().beans.push_back(std::move(bean));
    table().sorted = false;
}

Routine<bool> BeanContainer::Initialize(Callback onBeanStart, Callback onBeanSuccess, Callback onBeanFailed) {
    if (!table().ready) readyBeans();
    table().ready = true;
    for (size_t i = 0; i < beans().size(); ++i) {
        // A copy, because beans added while the coroutine is suspended could move the table's
        // elements.
        BeanInfo bean = beans()[i];
        if (!bean.initialize || !bean.instance) continue;
        if (onBeanStart) onBeanStart(bean.name);
        bool started = co_await bean.initialize(bean.instance);
        const Callback& tell = started ? onBeanSuccess : onBeanFailed;
        if (tell) tell(bean.name);
        if (!started) co_return false;
    }
    for (size_t i = 0; i < beans().size(); ++i)
        if (BeanInfo bean = beans()[i]; bean.postInitialize && bean.instance)
            bean.postInitialize(bean.instance);
    co_return true;
}

void BeanContainer::Reset() {
    for (BeanInfo& bean : beans()) {
        // The slot is cleared first, so it doesn't point to an object that the next line may
        // destroy.
        bean.place(nullptr);
        bean.instance = nullptr;
    }
    table().ready = false;
    ++generation;
}

std::vector<Ref<Object>> BeanContainer::all() {
    std::vector<Ref<Object>> instances;
    for (size_t i = 0; i < beans().size(); ++i) {
        makeInstance(beans()[i]);
        if (Ref<Object> bean = beans()[i].instance) instances.push_back(bean);
    }
    return instances;
}

// The address of a class's place function identifies the bean. Without a match nothing is made and
// the slot stays null.
void BeanContainer::create(void (*place)(Object*)) {
    for (BeanInfo& bean : beans())
        if (bean.place == place) return makeInstance(bean);
}

void BeanContainer::put(void (*place)(Object*), Ref<Object> instance) {
    for (BeanInfo& bean : beans())
        if (bean.place == place) bean.instance = instance;
    // Outside the loop, so a class that is no bean gets its slot filled too; the table then holds
    // no Ref to the instance, and the caller must keep it alive.
    place(instance);
    ++generation;
}
