/*
 * Decides which component gets which hook and when, and keeps an error in one hook from stopping
 * the others. Enabling marks a component live, queues it for its start and enters it in the frame
 * and late lists if its class overrides those hooks; disabling takes it off the lists. start()
 * empties the queue, while frame() and late() walk the lists. A doomed tree waits for
 * destroyDoomed(), which ends it through the same destroy() as an immediate end.
 */
#include "engine/scene/Hooks.hpp"

namespace {
/// Components in the order in which they were switched on. Leaving makes a hole, since hooks switch
/// components off while the list is walked.
template <int Component::* slot>
class CallList {
    std::vector<Component*> items_;
    size_t holes_ = 0;

  public:
    void add(Component& c) {
        if (c.*slot >= 0) return;
        c.*slot = int(items_.size());
        items_.push_back(&c);
    }
    void remove(Component& c) {
        if (c.*slot < 0) return;
        // The others keep their places, so their slots and a walk in progress stay valid.
        items_[size_t(c.*slot)] = nullptr;
        c.*slot = -1;
        ++holes_;
    }
    template <class Call>
    void each(Call call) {
        closeHoles();
        // What is switched on meanwhile has its turn in the next frame.
        for (size_t i = 0, end = items_.size(); i < end; ++i)
            if (Component* c = items_[i]) call(*c);
    }

  private:
    void closeHoles() {
        if (holes_ == 0) return;
        // Example: A, hole, C becomes A, C, and the slot of C goes from 2 to 1.
        size_t kept = 0;
        for (Component* c : items_) {
            if (!c) continue;
            c->*slot = int(kept);
            items_[kept++] = c;
        }
        items_.resize(kept);
        holes_ = 0;
    }
};

template <class Hook>
void guarded(Component& c, const char* name, Hook hook) {
    try {
        hook();
    } catch (...) {
        // The hook may have cost the component its node, so the name is asked for only while there
        // is one.
        std::string where = c.alive() ? str(" of \"", c.node().name, '"') : "";
        log::exception(std::current_exception(), str(c.componentClass().name, '.', name, where));
    }
}

// Never destroyed: objects can't go after the core has.
auto& unstarted = *new std::vector<Ref<Component>>;
auto& doomed = *new Hooks::Nodes;
}  // namespace

struct CallLists {
    static inline CallList<&Component::frameSlot_> frame;
    static inline CallList<&Component::lateSlot_> late;
};

// --- Activity

void Hooks::create(Component& c) {
    if (c.created_ || !c.node_) return;
    c.created_ = true;
    guarded(c, "onCreate", [&] { c.onCreate(); });
}

void Hooks::enable(Component& c) {
    if (c.live_ || !c.created_ || !c.enabled_ || !c.activeInScene()) return;
    // Set before the hook runs: an onEnable that switches its component off then finds it live,
    // and disable() undoes all of this.
    c.live_ = true;
    if (!c.started_) unstarted.push_back(&c);
    if (c.class_->framed) CallLists::frame.add(c);
    if (c.class_->late) CallLists::late.add(c);
    guarded(c, "onEnable", [&] { c.onEnable(); });
}

void Hooks::disable(Component& c) {
    if (!c.live_) return;
    c.live_ = false;
    forget(c);
    guarded(c, "onDisable", [&] { c.onDisable(); });
}

void Hooks::forget(Component& c) {
    CallLists::frame.remove(c);
    CallLists::late.remove(c);
}

void Hooks::added(Component& c) {
    create(c);
    enable(c);
}

// Hooks may add components, so the lists are walked by index.
void Hooks::activate(const Nodes& nodes) {
    for (const auto& node : nodes)
        if (node->activeInScene_)
            for (size_t i = 0; i < node->components_.size(); ++i) create(*node->components_[i]);
    // enable() checks for itself whether the node is still active, as a created-hook may have
    // switched it off.
    for (const auto& node : nodes)
        for (size_t i = 0; i < node->components_.size(); ++i) enable(*node->components_[i]);
}

void Hooks::deactivate(const Nodes& nodes) {
    for (const auto& node : nodes)
        for (size_t i = 0; i < node->components_.size() && !node->activeInScene_; ++i) {
            Component& c = *node->components_[i];
            disable(c);
            // Asked again because onDisable may have switched the node back on.
            if (!node->activeInScene_) c.stopRoutines();
        }
}

// --- Frame

void Hooks::start() {
    while (!unstarted.empty()) {
        // The queue is emptied before the walk, so components enabled by an onStart enter a new
        // one, which the outer loop takes in the same call.
        for (const auto& c : std::exchange(unstarted, {})) {
            // One that was switched off and on before its start stands in the queue twice;
            // started_ drops the second entry.
            if (!c || c->started_ || !c->live_) continue;
            c->started_ = true;
            guarded(*c, "onStart", [&] { c->onStart(); });
        }
    }
}

void Hooks::frame() {
    CallLists::frame.each([](Component& c) { guarded(c, "onFrame", [&] { c.onFrame(); }); });
}

void Hooks::late() {
    CallLists::late.each([](Component& c) { guarded(c, "onLate", [&] { c.onLate(); }); });
}

// --- End

void Hooks::doom(SceneNode& tree) { doomed.push_back(&tree); }

void Hooks::destroyDoomed() {
    while (!doomed.empty())
        for (const auto& tree : std::exchange(doomed, {}))
            if (tree) destroy(*tree);
}

void Hooks::collect(SceneNode& tree, Nodes& nodes) {
    nodes.push_back(&tree);
    for (const auto& child : tree.children_) collect(*child, nodes);
}

void Hooks::destroy(SceneNode& tree) {
    Nodes nodes;
    collect(tree, nodes);
    // Components that never had onCreate, such as those of a template's tree, get no onDestroy
    // either.
    for (const auto& node : nodes)
        for (const auto& c : node->components_)
            if (std::exchange(c->created_, false)) guarded(*c, "onDestroy", [&] { c->onDestroy(); });
    tree.detach();
    // Parents stand before their children in the list, so going backwards ends the children first.
    for (size_t i = nodes.size(); i-- > 0;) {
        for (Ref<Component> c : nodes[i]->components_) c.kill();
        nodes[i].kill();
    }
}
