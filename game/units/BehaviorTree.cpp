/*
 * Runs behaviour trees and builds them. Tick updates the root, and each composite goes on at the
 * child where it stopped, so a task can stretch over many ticks; once the root gives anything but
 * Continue, the whole tree is reset. The builder adds nodes to the innermost open composite, and
 * finish hands out the tree when only the root is still open.
 */
#include "game/units/BehaviorTree.hpp"

namespace {
struct ReturnFailure : BTComposite {
    // Goes through its children as long as they succeed; however that ends, the result is Failure.
    ReturnFailure() : BTComposite("return failure", BTStatus::Success) {}
    BTStatus Update() override {
        return BTComposite::Update() == BTStatus::Continue ? BTStatus::Continue : BTStatus::Failure;
    }
};

struct WaitTime : BTNode {
    float seconds, passed = 0;

    explicit WaitTime(float seconds) : BTNode("wait"), seconds(seconds) {}
    BTStatus Update() override {
        // The first tick counts too: at 0.5 seconds a tick, a wait of 1 ends on the second.
        passed += Time::dt;
        return passed < seconds ? BTStatus::Continue : BTStatus::Success;
    }
    void Reset() override { passed = 0; }
};

struct Action : BTNode {
    std::function<BTStatus()> run;

    Action(std::string name, std::function<BTStatus()> run) : BTNode(std::move(name)), run(std::move(run)) {}
    BTStatus Update() override { return run(); }
};
}  // namespace

BTStatus BTComposite::Update() {
    for (; current_ < children.size(); ++current_) {
        BTStatus status = children[current_]->Update();
        // Any other status stops here and current_ stays. If passOn_ is Success and child 1 gives
        // Continue, the next tick starts at child 1 without repeating child 0. An empty composite
        // gives passOn_.
        if (status != passOn_) return status;
    }
    return passOn_;
}

void BTComposite::Reset() {
    current_ = 0;
    for (auto& child : children) child->Reset();
}

BTStatus BehaviorTree::Tick() {
    BTStatus status = root.Update();
    if (status != BTStatus::Continue) Reset();
    return status;
}

BTBuilderBase::BTBuilderBase() : tree_(make<BehaviorTree>()), open_{&tree_->root} {}

void BTBuilderBase::add(std::unique_ptr<BTNode> node) { open_.back()->children.push_back(std::move(node)); }

void BTBuilderBase::open(std::unique_ptr<BTComposite> node) {
    BTComposite* opened = node.get();
    add(std::move(node));
    // The parent owns the node by now; the plain pointer stays good because the node itself
    // doesn't move when the list of children grows.
    open_.push_back(opened);
}

void BTBuilderBase::close() {
    // The root is never closed, so add always has a place to put a node.
    if (open_.size() < 2) throw std::logic_error("behaviour tree: end() without a node to end");
    open_.pop_back();
}

Ref<BehaviorTree> BTBuilderBase::finish(Ref<Object> owner) {
    if (open_.size() != 1) throw std::logic_error("behaviour tree: end() is missing");
    tree_->owner = std::move(owner);
    return tree_;
}

std::unique_ptr<BTComposite> BTBuilderBase::makeReturnFailure() { return std::make_unique<ReturnFailure>(); }
std::unique_ptr<BTNode> BTBuilderBase::makeWait(float seconds) { return std::make_unique<WaitTime>(seconds); }
std::unique_ptr<BTNode> BTBuilderBase::makeChance(int chance, int outOf) {
    return makeAction("random chance", [=] {
        // Drawn anew at each update, not once for the tree.
        return Random::range(0, outOf) < chance ? BTStatus::Success : BTStatus::Failure;
    });
}
std::unique_ptr<BTNode> BTBuilderBase::makeAction(std::string name, std::function<BTStatus()> run) {
    return std::make_unique<Action>(std::move(name), std::move(run));
}
