// Copies of trees: every described field, with references inside the tree pointing into the copy.
#include "engine/scene/SceneNode.hpp"

namespace {
/// Whom the copies stand for.
class Copies {
    // Sorted by the original's address once the tree is complete; of() searches by halves, so
    // nothing may be added between sort() and the last lookup.
    std::vector<std::pair<const Object*, Object*>> pairs_;

  public:
    void add(const Object* original, Object* copy) { pairs_.push_back({original, copy}); }
    void sort() { std::sort(pairs_.begin(), pairs_.end()); }
    const auto& pairs() const { return pairs_; }
    Object* of(const Object* original) const {
        auto at = std::lower_bound(pairs_.begin(), pairs_.end(), std::pair(original, (Object*)nullptr));
        // Null for whatever lies outside of the copied tree.
        return at != pairs_.end() && at->first == original ? at->second : nullptr;
    }
};

// A type met again adds nothing: either an outer call is still examining it, or it was found to
// hold no reference, since the first hit ends the whole search. This also ends the recursion for a
// record that holds a list of itself.
bool mayRefer(const rec::Type& type, std::vector<const rec::Type*>& seen) {
    if (type.kind == rec::Kind::Ref) return true;
    if (std::find(seen.begin(), seen.end(), &type) != seen.end()) return false;
    seen.push_back(&type);
    if (type.element) return mayRefer(*type.element, seen);
    return std::any_of(type.fields.begin(), type.fields.end(),
                       [&](const rec::Field& f) { return mayRefer(*f.type, seen); });
}

void repoint(void* value, const rec::Type& type, const Copies& copies) {
    switch (type.kind) {
        case rec::Kind::Ref:
            // A reference that leads out of the tree finds no copy and keeps its target.
            if (Object* copy = copies.of(type.get(value))) type.set(value, copy);
            return;
        case rec::Kind::Record:
            for (const rec::Field& f : type.fields)
                repoint(static_cast<char*>(value) + f.offset, *f.type, copies);
            return;
        case rec::Kind::List:
        case rec::Kind::Map: {
            if (type.added) return;  // the order of a set would break
            // The lambda below captures nothing, so the element type and the copies reach it
            // through the context pointer.
            std::pair context(type.element, &copies);
            type.each(value, &context, [](void* context, const void*, const void* element) {
                auto& [type, copies] = *static_cast<std::pair<const rec::Type*, const Copies*>*>(context);
                repoint(const_cast<void*>(element), *type, *copies);
            });
            return;
        }
        default:
            return;
    }
}

void copyFields(const Component& from, Component& to, const Copies& copies) {
    const ComponentClass& c = from.componentClass();
    // The cast to void gives the start of the whole object, from which the field offsets count;
    // the Component part may lie elsewhere in it.
    auto* source = static_cast<const char*>(dynamic_cast<const void*>(&from));
    auto* target = static_cast<char*>(dynamic_cast<void*>(&to));
    for (const rec::Field& f : c.type->fields)
        if (f.type->copy) f.type->copy(target + f.offset, source + f.offset);
    // Has to follow the copying, which has just put the original's references into the target.
    for (const rec::Field* f : c.references) repoint(target + f->offset, *f->type, copies);
}
}  // namespace

std::vector<const rec::Field*> ComponentClass::referencesOf(const rec::Type& type) {
    std::vector<const rec::Field*> found;
    for (const rec::Field& f : type.fields) {
        // Fresh for each field: with a shared list, the second of two fields of the same record
        // type would count as seen and be left out.
        std::vector<const rec::Type*> seen;
        if (mayRefer(*f.type, seen)) found.push_back(&f);
    }
    return found;
}

// Makes all nodes and components first and copies fields only then, so that a reference to a node
// further down the tree already finds its copy.
Ref<SceneNode> SceneNode::clone() const {
    Copies copies;
    auto copyTree = [&](auto& self, const SceneNode& from) -> Ref<SceneNode> {
        Ref<SceneNode> to = make<SceneNode>();
        copies.add(&from, to.get());
        to->name = from.name;
        to->layer = from.layer;
        to->active_ = from.active_;
        to->position_ = from.position_;
        to->scale_ = from.scale_;
        to->angles_ = from.angles_;
        to->components_.reserve(from.components_.size());
        for (const auto& c : from.components_) {
            Ref<Component> copy = c->class_->make();
            copy->enabled_ = c->enabled_;
            copy->node_ = to.get();
            copies.add(c.get(), copy.get());
            to->components_.push_back(std::move(copy));
        }
        to->children_.reserve(from.children_.size());
        for (const auto& child : from.children_) {
            // Gets no entry in the copies either, so references to it aren't turned.
            if (child->destroyed_) continue;
            to->children_.push_back(self(self, *child));
            to->children_.back()->parent_ = to.get();
        }
        return to;
    };
    Ref<SceneNode> copy = copyTree(copyTree, *this);
    copies.sort();
    for (const auto& [original, made] : copies.pairs())
        if (auto* from = dynamic_cast<const Component*>(original))
            copyFields(*from, static_cast<Component&>(*made), copies);
    return copy;
}
