#pragma once
// What level designers see of profiles: the kinds of block under the names of a menu, with their parameters.
// The game itself only reads profiles and needs none of this.
//
//     BLOCK(WdRpRoom, "Static/Room");        // in the source file; authored files may use the class, too
#include "game/base/BlockProfile.hpp"

/// A parameter whatever its type.
class BlockParameter {
  public:
    /// `owner`: the record that the field belongs to.
    BlockParameter(const rec::Field& field, void* owner)
        : name(field.name), type_(field.type), value_(static_cast<char*>(owner) + field.offset) {}

    std::string_view name;
    template <class T>
    const T& GetValue() const {
        return *static_cast<const T*>(as(rec::typeOf<T>()));
    }
    /// Takes over the value of a parameter of the same type.
    void SetValue(const BlockParameter& other) { type_->copy(value_, other.as(*type_)); }
    /// As a profile has it.
    std::string ToString() const;
    int GetHashCode() const;
    /// Those inside a value that is made of parameters itself.
    std::vector<BlockParameter> parameters() const;
    friend bool operator==(const BlockParameter& a, const BlockParameter& b) {
        return a.type_ == b.type_ && a.json() == b.json();
    }

  private:
    const void* as(const rec::Type& type) const;
    std::string json() const;
    const rec::Type* type_;
    void* value_;
};

/// A kind of block. In declared order, the parameters are its fields.
struct BlockMenu {
    std::string_view block, menu;  // "WdRpRoom", "Static/Room"
    const std::type_info* id;
    const rec::Type& (*type)();
    Ref<Block> (*make)();

    template <class K>
    static BlockMenu of(std::string_view block, std::string_view menu) {
        return {block, menu, &typeid(K), &rec::typeOf<K>, []() -> Ref<Block> { return ::make<K>(); }};
    }
};

struct BlockUtils {
    /// All kinds, in the order of their menu names.
    static std::vector<BlockMenu> GetAllTypes();
    /// Those of one family: `GetAllTypesDerivedFrom<WdRpBlock>()`.
    template <class T>
    static std::vector<BlockMenu> GetAllTypesDerivedFrom() {
        std::vector<BlockMenu> kinds = GetAllTypes();
        std::erase_if(kinds, [](const BlockMenu& kind) { return !cast<T>(kind.make()); });
        return kinds;
    }
    static const BlockMenu& GetMenu(const Block& block);
    static std::vector<BlockParameter> GetParameters(Block& block);
    static int GetHashCode(Block& block);
    /// The block as a profile has it, a line for each parameter.
    static std::string ToText(Block& block);

    struct Registered {
        explicit Registered(BlockMenu kind);
    };
};

#define BLOCK(Class, menu) \
    REGISTER(Class);       \
    static const BlockUtils::Registered block_##Class(BlockMenu::of<Class>(#Class, menu))

/// Changes the blocks of a profile.
template <class T>
class BlockEditor {
    BlockProfile<T>& profile_;

  public:
    bool isDirty = false;  // something has changed

    explicit BlockEditor(BlockProfile<T>& profile) : profile_(profile) {}
    /// A new last block; throws for a kind of another family.
    Ref<T> Add(const BlockMenu& kind) {
        Ref<T> block = cast<T>(kind.make());
        if (!block)
            throw std::invalid_argument(std::string(kind.block) + " doesn't belong into this profile");
        profile_.blocks.push_back(block);
        isDirty = true;
        return block;
    }
    void Remove(size_t index) {
        profile_.blocks.erase(profile_.blocks.begin() + std::ptrdiff_t(index));
        isDirty = true;
    }
    void Reset() {
        profile_.blocks.clear();
        isDirty = true;
    }
    /// Changes with every value of the blocks.
    int GetHashCode() const { return combine(BlockUtils::GetHashCode); }
    /// Changes with the kinds of the blocks only.
    int GetComponentListHashCode() const {
        return combine([](Block& block) { return int(typeid(block).hash_code()); });
    }

  private:
    template <class Hash>
    int combine(Hash hashOf) const {
        uint32_t hash = 17;
        for (const Ref<T>& block : profile_.blocks) hash = hash * 23 + uint32_t(hashOf(*block));
        return int(hash);
    }
};
