#pragma once
#include "engine/core/Object.hpp"

/// Whatever belongs to the running world: units, areas. It ends with the world, so references in circles need
/// no care.
class WdWorldObject : public Object {
    WdWorldObject *previous_ = nullptr, *next_ = nullptr;
    static inline WdWorldObject* first_ = nullptr;

  protected:
    WdWorldObject() : next_(first_) {
        if (first_) first_->previous_ = this;
        first_ = this;
    }
    WdWorldObject(const WdWorldObject&) = delete;
    ~WdWorldObject() override {
        (previous_ ? previous_->next_ : first_) = next_;
        if (next_) next_->previous_ = previous_;
    }

  public:
    /// Destroys all of them.
    static void EndAll() {
        while (first_) Ref<WdWorldObject>(first_).kill();
    }
};
