#include "game/app/GoPooler.hpp"

#include "engine/core/Log.hpp"
#include "engine/motion/Body.hpp"

BEAN(Service, GoPooler);

namespace {
const Vec3 farAway{0, 9999, 0};

std::string withoutFolder(const std::string& path) {
    return path.starts_with("Molds/") ? path.substr(6) : path;
}
}  // namespace

bool GoPooler::Initialize() {
    Scenes::onLoaded.Remove(this, &GoPooler::OnSceneLoaded);
    Scenes::onLoaded.Add(this, &GoPooler::OnSceneLoaded);
    return true;
}

void GoPooler::OnSceneLoaded(std::string, LoadMode mode) {
    if (mode != LoadMode::Replace) return;
    storedObjects.clear();
    storedMolds.clear();
    aliveItems.clear();
    lastNo = 0;
}

std::string GoPooler::record(SceneNode& mold) {
    std::string key = str(mold.id);
    storedMolds[key] = &mold;
    return key;
}

GoItem* GoPooler::parked(const std::string& key) {
    std::vector<Ref<GoItem>>& stack = storedObjects[key];
    while (!stack.empty()) {
        Ref<GoItem> item = stack.back();
        stack.pop_back();
        if (item && item->alive() && !item->node().destroyed()) return item;
    }
    return nullptr;
}

Ref<SceneNode> GoPooler::copy(const std::string& key) {
    Ref<SceneNode>& mold = storedMolds[key];
    if (!mold)
        if (Mold* loaded = Molds::find(withoutFolder(key))) mold = &loaded->root();
    if (mold) return mold->clone();
    log::error("Can not load SceneNode:" + key);
    return nullptr;
}

GoItem* GoPooler::take(const std::string& key, SceneNode* parent, Fits fits) {
    Ref<GoItem> item = parked(key);
    Ref<SceneNode> node = item ? Ref<SceneNode>(&item->node()) : copy(key);
    if (!node) return nullptr;
    if (!item) item = node->get<GoItem>();
    if (!item || !fits(*item)) {
        log::error((item ? "Is another kind of GoItem:" : "Doesn't have GoItem:") + key);
        if (item && item->isInPool) storedObjects[key].push_back(item);
        return nullptr;
    }
    item->resourcePath = key;
    node->setActive(false);
    if (parent || !node->parent()) node->setParent(parent);
    node->setLastSibling();
    node->setLocalPosition(farAway);
    node->setLocalScale({1, 1, 1});
    node->setActive(true);
    item->goNo = lastNo++;
    item->isInPool = false;
    ++item->useCount;
    item->pool = this;
    aliveItems[item->goNo] = item;
    item->OnGettingOutPool();
    return item;
}

void GoPooler::Return(const Ref<GoItem>& given) {
    Ref<GoItem> item = given;  // the caller may forget it in the hook
    if (!item || !item->alive() || item->isInPool) return;
    // After a scene change the number may belong to another one.
    auto alive = aliveItems.find(item->goNo);
    if (alive != aliveItems.end() && alive->second == item) aliveItems.erase(alive);
    SceneNode& node = item->node();
    if (item->resourcePath.empty()) return node.destroy();
    storedObjects[item->resourcePath].push_back(item);
    item->isInPool = true;
    item->OnGoingIntoPool();
    node.setLocalPosition(farAway);
    node.setActive(false);
    if (Body* body = node.get<Body>()) body->setVelocity({});
}

Routine<> GoPooler::ReturnWithDelay(Ref<GoItem> item, float delay) {
    if (!item) co_return;
    int useCount = item->useCount;
    co_await seconds(delay);
    if (item && item->useCount == useCount) Return(item);
}

std::vector<Ref<GoItem>> GoPooler::GetAliveItems() const {
    std::vector<Ref<GoItem>> items;
    for (const auto& [no, item] : aliveItems)
        if (item && item->alive()) items.push_back(item);
    return items;
}
