#pragma once
// Decisions of units as small trees of tests and orders.
//
//     tree = BehaviorTreeBuilder()
//                .selector()
//                    .returnFailure().waitTime(0.1f).end()
//                    .sequence()
//                        .condition("Hungry", [this] { return hunger > 5; })
//                        .action("Eat", [this] { return Eat(); })
//                    .end()
//                .end()
//                .build(body);
//     tree->Tick();   // once per frame
//
// A tick that ends with Continue is resumed at the node that said so; any other end starts the tree anew.
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Object.hpp"

enum class BTStatus { Success, Failure, Continue };

struct BTNode {
    std::string name;

    explicit BTNode(std::string name = "") : name(std::move(name)) {}
    virtual ~BTNode() = default;
    virtual BTStatus Update() = 0;
    /// Forgets what was begun. Reaches every node whenever the tree starts anew.
    virtual void Reset() {}
};

/// Runs its children in order from the one it stopped at.
struct BTComposite : BTNode {
    std::vector<std::unique_ptr<BTNode>> children;

    BTComposite(std::string name, BTStatus passOn) : BTNode(std::move(name)), passOn_(passOn) {}
    BTStatus Update() override;
    void Reset() override;

  private:
    BTStatus passOn_;  // the answer of a child that lets the next one try, and the answer when all gave it
    size_t current_ = 0;
};

/// A finished tree. Whoever made it ticks it; views only look at it.
class BehaviorTree : public Object {
  public:
    Ref<Object> owner;
    BTComposite root{"root", BTStatus::Success};

    BTStatus Tick();
    void Reset() { root.Reset(); }
};

/// Adds nodes in order. Composites and returnFailure take what follows as children up to their `end()`.
class BTBuilderBase {
  public:
    BTBuilderBase();

  protected:
    void add(std::unique_ptr<BTNode> node);
    void open(std::unique_ptr<BTComposite> node);
    void close();
    Ref<BehaviorTree> finish(Ref<Object> owner);

    static std::unique_ptr<BTComposite> makeReturnFailure();
    static std::unique_ptr<BTNode> makeWait(float seconds);
    static std::unique_ptr<BTNode> makeChance(int chance, int outOf);
    static std::unique_ptr<BTNode> makeAction(std::string name, std::function<BTStatus()> run);

  private:
    Ref<BehaviorTree> tree_;
    std::vector<BTComposite*> open_;
};

/// `Self` is the builder itself, so that builders with nodes of their own chain like this one.
template <class Self>
class BTBuilder : public BTBuilderBase {
    Self& self() { return static_cast<Self&>(*this); }

  public:
    /// The first child that doesn't fail gives the answer.
    Self& selector(std::string name = "selector") {
        open(std::make_unique<BTComposite>(std::move(name), BTStatus::Failure));
        return self();
    }
    /// The first child that doesn't succeed gives the answer.
    Self& sequence(std::string name = "sequence") {
        open(std::make_unique<BTComposite>(std::move(name), BTStatus::Success));
        return self();
    }
    /// Fails however its child ends.
    Self& returnFailure() {
        open(makeReturnFailure());
        return self();
    }
    Self& end() {
        close();
        return self();
    }

    /// Continues for some seconds of game time, then succeeds.
    Self& waitTime(float seconds) { return node(makeWait(seconds)); }
    /// Succeeds `chance` times out of `outOf`.
    Self& randomChance(int chance, int outOf) { return node(makeChance(chance, outOf)); }
    Self& condition(std::string name, std::function<bool()> test) {
        return action(std::move(name),
                      [test = std::move(test)] { return test() ? BTStatus::Success : BTStatus::Failure; });
    }
    Self& action(std::string name, std::function<BTStatus()> run) {
        return node(makeAction(std::move(name), std::move(run)));
    }
    Self& node(std::unique_ptr<BTNode> node) {
        add(std::move(node));
        return self();
    }
    /// Adds nodes that several trees share: a function that takes this builder.
    template <class SubTree>
    Self& splice(SubTree subTree) {
        subTree(self());
        return self();
    }

    /// The pause between two decisions with which nearly every tree starts.
    Self& pause(float seconds) { return returnFailure().waitTime(seconds).end(); }

    /// Ends the tree. Its owner is the scene object that it moves, for those who inspect it.
    Ref<BehaviorTree> build(Ref<Object> owner) { return finish(std::move(owner)); }
};

struct BehaviorTreeBuilder : BTBuilder<BehaviorTreeBuilder> {};
