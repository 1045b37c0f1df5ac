#pragma once
#include "engine/ui/Button.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/area/WdDropItem.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/progression/WduBuildingMenuPopup.hpp"
#include "game/progression/WduBuildingPopups.hpp"
#include "game/progression/WduHeroPopups.hpp"
#include "game/progression/WduSkillPopups.hpp"
#include "game/progression/WduUnlockInfoPopup.hpp"
#include "game/progression/WduUnlockPopup.hpp"
#include "game/units/WdDropMaterial.hpp"
#include "game/units/WdItemService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdNpc.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "tests/play/Player.hpp"

/// Plays the story as people do: learns, dresses, opens what can be opened, and makes a home of the village.
class Adventurer : public Player {
  public:
    static constexpr int KeyBox = 52, Lever = 101, Drain = 223, Lamp = 305, VillageGate = 226;
    AutoWired<RuleService> rules;
    AutoWired<WdItemService> items;
    AutoWired<WdMaterialService> materials;

    static bool isPlaying() {
        const Ref<World> world = BeanContainer::GetBean<WorldService>()->world;
        return Scenes::active() == "World" && world && world->hero && world->hero->actor;
    }
    void click(const Component& what) {
        tap(place(what.node()));
        seconds(0.6f);
    }
    void close() {
        for (int i = 0; i < 5 && !popups().opened.empty(); ++i) press(Key::Escape), seconds(0.6f);
    }
    template <class T>
    Ref<T> opened(PadButton button, WduPopupType type) {
        stand();  // or he walks on when it closes
        press(button);
        seconds(0.6f);
        return popups().IsOpened(type) ? popups().GetPopup<T>(type) : nullptr;
    }

    // --- In the cellars
    /// Spends all points; what the hero can do already gets better first.
    void learn() {
        if (hero().entity->skillPoint <= 0) return;
        const auto popup = opened<WduNewSkillPopup2>(PadButton::B, WduPopupType::NewSkill2);
        while (popup && hero().entity->skillPoint > 0 && popup->newSkillBox->GetFirstCell()) {
            auto worth = [&](WdSkillKey key) {
                const Ref<RuleSkill> skill = rules->GetSkill(key);
                return 10 * (skill->category == WdSkillCategory::Hero) + key.level;
            };
            auto& offers = popup->newSkillBox->items;
            const auto best = *std::ranges::max_element(offers, {}, [&](auto& o) { return worth(o->key); });
            click(*best);
            const int points = hero().entity->skillPoint;
            click(*popups().GetPopup<WduSkill2StatPopup>(WduPopupType::SkillStat2)->selectButton);
            if (hero().entity->skillPoint == points) break;
        }
        close();
    }
    float worth(const WdItemEntity& item) const {
        const std::optional<WdStat> base = items->GetBaseStat(item);
        return (base ? base->minV + base->maxV : 1) * (1 + 0.2f * float(item.magics.size()));
    }
    /// Puts on whatever is better.
    void dress() {
        if (!hero().entity->hasNewItem) return;
        const auto popup = opened<WduHeroPopup>(PadButton::X, WduPopupType::Hero);
        std::set<int> tried;  // nothing twice, whatever becomes of it
        for (size_t i = 0; popup && i < popup->inventory->items.size(); ++i) {
            const Ref<WduItemCell> cell = popup->inventory->items[i];
            if (!cell->item || tried.contains(cell->item->no)) continue;
            const auto slots = WdItemService::GetTargetSlots(rules->items.at(cell->item->code)->type);
            const auto worn = hero().entity->equips.find(slots.front());
            if (worn != hero().entity->equips.end() && worth(*items->Get(worn->second)) >= worth(*cell->item))
                continue;
            tried.insert(cell->item->no);
            click(*cell);
            click(*popups().GetPopup<WduItemStatPopup>(WduPopupType::ItemStat)->btnEquip);
            i = size_t(-1);  // the cells are dealt anew
        }
        close();
    }

    /// Something to be had here, and how one knows that one has it.
    struct Find {
        WdUnitKey key;
        WdVec place;
        bool lies = true;  // else it wants a hand
    };
    std::vector<Find> finds() const {
        std::vector<Find> all;
        const WdAreaKey here = area().key();
        for (const auto& [no, drop] : area().dropItems) all.push_back({drop->key(), drop->pos()});
        for (const auto& [no, drop] : area().dropMaterials) all.push_back({drop->key(), drop->pos()});
        for (const auto& [no, r] : area().resources) all.push_back({r->key(), r->gatePos(), false});
        for (const auto& [no, o] : area().objects)
            if (o->rule->type == WdObjectType::Chest && here.IsDungeon() &&
                !WdChestValue::From(o->entity->value).opened)
                all.push_back({o->key(), o->gatePos(), false});
        // Of three cups one is for him: Honey Tea
        if (const Ref<WdObject> cup = object(242)) all.push_back({cup->key(), cup->gatePos(), false});
        return all;
    }
    /// Takes along what lies and stands around, each thing once.
    void gather() {
        std::set<WdUnitKey> tried;
        const WdAreaKey here = area().key();
        while (area().key() == here && !hero().IsDead()) {
            auto open = finds();
            std::erase_if(open, [&](const Find& f) { return tried.contains(f.key); });
            if (open.empty()) break;
            const Find next = *std::ranges::min_element(open, {}, [&](auto& f) { return distance(f.place); });
            tried.insert(next.key);
            const auto taken = [&] {
                return area().key() != here ||
                       std::ranges::none_of(finds(), [&](const Find& f) { return f.key == next.key; });
            };
            next.lies ? (void)walkTo(next.place, 0.3f, 10) : (void)use(area().GetUnit(next.key), taken, 10);
            listen();
        }
    }

    // --- At home
    int atChest(int code) const {
        const Ref<WdMaterialEntity> stored = materials->GetAtChest(code);
        return stored ? stored->amount : 0;
    }
    /// Spends the points of the player's level in the tree of trades.
    void learnTrades() {
        const WdPlayerEntity& player = *world().player();
        if (player.remainUnlockPoint <= 0) return;
        const auto popup = opened<WduUnlockPopup>(PadButton::B, WduPopupType::Unlock);
        for (int no : {1, 6, 9, 10, 2, 32, 3, 4, 33, 12, 5, 64, 8, 7}) {
            if (!popup || player.remainUnlockPoint <= 0) break;
            if (player.IsUnlockedInScenario(no)) continue;
            seconds(2);
            const auto cell = popup->pageBox->pages.at(1)->GetCell(rules->unlocks.at(no)->key());
            if (!cell || cell->state != WduUnlockState::Opened) continue;
            click(*cell);
            click(*popups().GetPopup<WduUnlockInfoPopup>(WduPopupType::UnlockInfo)->btnOpen);
            seconds(3);
            EXPECT_TRUE(player.IsUnlockedInScenario(no));
        }
        close();
    }
    /// The building that makes a material.
    static int makerOf(int material) {
        static const std::map<int, int> makers{{12, 1}, {14, 1}, {22, 1}, {13, 2}, {32, 2}, {42, 2}, {33, 3}};
        const auto maker = makers.find(material);
        return maker == makers.end() ? 0 : maker->second;
    }
    /// Makes what is missing of all this, as far as it goes.
    bool provide(const std::vector<Ref<WdMaterialEntity>>& recipe) {
        for (const Ref<WdMaterialEntity>& line : recipe)
            while (atChest(line->code) < line->amount)
                if (!craft(line->code)) return false;
        return materials->HasEnough(recipe);
    }
    bool craft(int material) {
        const Ref<WdBuilding> maker = world().area->GetBuildingByCode(makerOf(material));
        if (!maker || !provide(rules->materials.at(material)->recipe)) return false;
        const int before = atChest(material);
        use(maker, [&] { return popups().IsOpened(WduPopupType::BuildingMenu); }, 8);
        seconds(0.6f);
        const std::string name =
            BeanContainer::GetBean<StringBundleService>()->Get(str("mat.name.", material));
        const auto menu = popups().GetPopup<WduBuildingMenuPopup>(WduPopupType::BuildingMenu);
        for (const Ref<WduBuildingMenuItem>& item : menu->menuList->items)
            if (item->menuName->text == name) {
                click(*item);
                if (popups().IsOpened(WduPopupType::Craft))
                    click(*popups().GetPopup<WduCraftPopup>(WduPopupType::Craft)->craftButton);
                break;
            }
        close();
        until([&] { return atChest(material) > before; }, 6);
        return atChest(material) > before;
    }
    void build(int code) {
        const auto menu = opened<WduBuildingPopup>(PadButton::X, WduPopupType::Building);
        if (!menu) return;
        for (const Ref<WduBuildingItem>& item : menu->list->items)
            if (item->code == code) {
                click(*item);
                click(*popups().GetPopup<WduBuildPopup>(WduPopupType::Build)->btnBuild);
                break;
            }
        SceneNode* ok = find("OK");
        if (!ok) return close();
        // Away from where he stands, in a widening spiral
        for (int i = 0; i < 400 && !ok->getInParents<Button>()->interactable; ++i) {
            const int side = int(std::sqrt(float(4 * i + 1))) - 1;
            constexpr Vec2 sides[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
            Input::steer(sides[side % 4]);
            frames(3);
            Input::steer({});
            frames(3);
        }
        click(*ok->getInParents<Button>());
        seconds(1);
        if (!world().area->GetBuildingByCode(code)) press(PadButton::B), seconds(1);
    }
    void talkToAll() {
        for (const auto& [no, npc] : std::map(area().npcs)) {
            use(npc, [&] { return !isFree(); }, 8);
            listen();
        }
    }
    /// He may have looked into the garden behind the gate.
    void leaveGarden() {
        const Ref<WdObject> back = at(0, 1) ? nullptr : doorTo(WdAreaKey::village);
        if (back) use(back, [&] { return at(0, 1); });
    }
    /// Whatever a day at home offers.
    void liveAtHome() {
        gather();
        talkToAll();
        learnTrades();
        for (int code : {1, 2, 6, 10, 9, 3, 4, 12, 5, 8, 7})
            if (world().player()->IsUnlockedInScenario(code) && !world().area->GetBuildingByCode(code)) {
                if (!provide(rules->buildings.at(code)->recipe)) break;  // saves for it
                build(code);
            }
        talkToAll();
        leaveGarden();
    }

    // --- From home to home
    int deepest = 0;
    /// He won the last fight of a floor, or fell.
    virtual void onFloor(int floor, bool cleared, double time) {}
    /// Looks around on a cleared floor.
    virtual void onCleared() {}
    /// The way down that he takes from home.
    virtual Ref<WdObject> gate() const { return object(VillageGate); }
    /// Reads what was kept, and is home.
    void goHome() {
        ASSERT_TRUE(until([&] { return isOver(); }));
        listen();
        ASSERT_TRUE(until([&] { return at(0, 1); }));
        seconds(2);
    }
    void goDown() {
        if (area().key().IsDungeon()) return;  // went through the gate by mistake
        setsOut = true;
        const auto atGate = [&] { return popups().IsOpened(WduPopupType::StartDungeon); };
        if (!use(gate(), [&] { return atGate() || !at(0, 1); }) || !atGate()) {
            leaveGarden();
            use(gate(), atGate);
        }
        seconds(0.5f);
        picture("down");
        listen();
        setsOut = false;
        // Whoever has beaten a king goes on in the next act
        if (!until([&] { return area().key().IsDungeon(); })) picture("lost");
        ASSERT_TRUE(area().key().IsDungeon()) << "no way from the village to its gate";
        seconds(2);
    }
    /// The run is over and waits to be read. A fallen hero may still get up again.
    bool isOver() const { return popups().IsOpened(WduPopupType::WrapUp); }
    /// False when the hero fell or it took too long.
    bool fightOn(float atMost) {
        const WdAreaKey here = area().key();
        listen();
        for (const double end = Time::now + atMost;
             Time::now < end && area().key() == here && !area().enemies.empty() && !isOver();) {
            if (!isFree()) listen();
            if (!hero().IsDead() && isFree()) learn(), dress();
            fight();
        }
        // Who fell with the last of them may still get up again
        until([&] { return !hero().IsDead() || isOver(); });
        return area().key() == here && area().enemies.empty() && !isOver();
    }
    /// From a cleared floor: down the stairs, or home with the water.
    void goOn() {
        const WdAreaKey here = area().key();
        const auto gone = [&] { return area().key() != here || isOver(); };
        if (const Ref<WdObject> lever = object(Lever)) {
            use(lever, gone, 8);  // opens the drain, and new land at home
            listen();
        }
        if (!gone()) {
            const Ref<WdObject> stairs = doorTo(WdAreaKey::Build(here.act, here.level + 1));
            const Ref<WdObject> way = stairs ? stairs : object(Drain);
            ASSERT_TRUE(way) << "no way on from floor " << here.level;
            // Without the key of the king's door it is the water again
            if (!use(way, gone, 20) && object(Drain)) use(object(Drain), gone);
            if (!gone()) picture("stuck");
            ASSERT_TRUE(gone()) << "locked in on floor " << here.level;
        }
        if (isOver()) goHome();
        seconds(1);
    }
    /// One run, from the gate to the return.
    void run() {
        goDown();
        while (!HasFatalFailure() && !at(0, 1)) {
            const WdAreaKey here = area().key();
            const int floor = here.level;
            const double start = Time::now;
            const bool cleared = fightOn(300);
            onFloor(floor, cleared, Time::now - start);
            deepest = std::max(deepest, floor);
            if (isOver()) return goHome();
            if (at(0, 1)) return;  // has read it already
            if (!cleared) picture("slow");
            ASSERT_TRUE(cleared) << "nobody finds the last ones on floor " << floor;
            onCleared();
            gather();
            dress();
            if (here == WdAreaKey::Build(4, 8)) return;  // a scene takes him on from here
            if (area().key() == here) goOn();
        }
    }
};
