#pragma once
// Scene objects that come and go many times a second are copies of a template which are used again:
//
//     Ref<WdDamageLabel> label = goPooler->Get<WdDamageLabel>("Molds/UI/DamageLabel", &box->node());
//     Ref<WdShot> shot = goPooler->Get(mold, &node());        // mold: a component of the template
//     goPooler->Return(shot);
#include <concepts>
#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/scene/Molds.hpp"
#include "engine/scene/Scenes.hpp"
#include "game/base/BeanContainer.hpp"

class GoPooler;

/// On the root of every pooled object. Derived classes reset themselves in the two hooks.
class GoItem : public Component {
  public:
    int goNo = 0;      // of this use
    int useCount = 0;  // how often it was taken out
    bool isInPool = false;
    std::string resourcePath;  // empty: no pool made it
    Ref<GoPooler> pool;

    virtual void Prepare() {}
    virtual void OnGettingOutPool() {}
    virtual void OnGoingIntoPool() {}
    bool IsActive() const { return node().active(); }
};

/// Looks at a pooled object for as long as its present use lasts.
template <std::derived_from<GoItem> T>
class GoItemRef {
    Ref<T> target;
    int useCount = 0;

  public:
    GoItemRef() = default;
    GoItemRef(std::nullptr_t) {}
    GoItemRef(const Ref<T>& item) : target(item), useCount(item ? item->useCount : 0) {}
    GoItemRef(T* item) : GoItemRef(Ref<T>(item)) {}

    T* Get() const {
        return target && target->useCount == useCount && !target->isInPool ? target.get() : nullptr;
    }
    explicit operator bool() const { return Get(); }
    T* operator->() const { return &need(Get()); }
};

class GoPooler : public Object {
  public:
    bool Initialize();

    /// A copy of the template at a path, at (0, 9999) below the parent, or none when there is no such
    /// template or it isn't a T. The copy parked last comes first.
    template <std::derived_from<GoItem> T = GoItem>
    Ref<T> Get(const std::string& path, SceneNode* parent = nullptr) {
        return Ref<T>(take<T>(path, parent));
    }
    template <std::derived_from<GoItem> T = GoItem>
    Ref<T> Get(const Ref<Mold>& mold, SceneNode* parent = nullptr) {
        return Get<T>(mold->path, parent);
    }
    /// Of a template given as an object, such as a hidden one in the scene.
    template <std::derived_from<GoItem> T = GoItem>
    Ref<T> Get(const Ref<SceneNode>& mold, SceneNode* parent = nullptr) {
        return Ref<T>(take<T>(record(*mold), parent));
    }
    template <std::derived_from<GoItem> T>
    Ref<T> Get(const Ref<T>& mold, SceneNode* parent = nullptr) {
        return Ref<T>(take<T>(record(mold->node()), parent));
    }

    /// Parks it. Nothing happens to what is parked already; what no pool made is destroyed.
    void Return(const Ref<GoItem>& item);
    template <class T>
    void Return(std::vector<Ref<T>>& items, bool clearList) {
        // The last one first: a list filled anew gets them in the same order and keeps the focus.
        const std::vector<Ref<T>> all = items;
        for (auto item = all.rbegin(); item != all.rend(); ++item) Return(*item);
        if (clearList) items.clear();
    }
    /// Parks it after a delay in game time, unless somebody else used it again meanwhile.
    Routine<> ReturnWithDelay(Ref<GoItem> item, float delay);
    /// All that are in use, in the order in which they were taken.
    std::vector<Ref<GoItem>> GetAliveItems() const;

  private:
    using Fits = bool (*)(const GoItem&);
    template <class T>
    T* take(const std::string& key, SceneNode* parent) {
        return static_cast<T*>(
            take(key, parent, [](const GoItem& item) { return dynamic_cast<const T*>(&item) != nullptr; }));
    }
    GoItem* take(const std::string& key, SceneNode* parent, Fits fits);
    GoItem* parked(const std::string& key);
    Ref<SceneNode> copy(const std::string& key);
    std::string record(SceneNode& mold);
    void OnSceneLoaded(std::string name, LoadMode mode);

    std::unordered_map<std::string, std::vector<Ref<GoItem>>> storedObjects;
    std::unordered_map<std::string, Ref<SceneNode>> storedMolds;
    std::map<int, Ref<GoItem>> aliveItems;
    int lastNo = 0;
};
