/*
 * Registers kinds of block and describes a block's fields at run time. A block's typeid leads to
 * its registered kind, whose record type lists the fields, and each becomes a BlockParameter that
 * points into the block itself. Parameters are thus valid only as long as the block lives, and
 * setting one changes the block. Their comparison, text and hashes go through JSON.
 */
#include "game/base/BlockMenu.hpp"

#include <algorithm>

static std::vector<BlockMenu>& allKinds() {
    // A local static is there at its first use, even when blocks register from other source files
    // during static initialization.
    static auto& kinds = *new std::vector<BlockMenu>;
    return kinds;
}

BlockUtils::Registered::Registered(BlockMenu kind) { allKinds().push_back(kind); }

std::vector<BlockMenu> BlockUtils::GetAllTypes() {
    std::vector<BlockMenu> kinds = allKinds();
    std::ranges::sort(kinds, {}, [](const BlockMenu& kind) { return std::pair(kind.menu, kind.block); });
    return kinds;
}

const BlockMenu& BlockUtils::GetMenu(const Block& block) {
    // The exact class must be registered; one that merely derives from a registered class isn't
    // found.
    const auto kind =
        std::ranges::find_if(allKinds(), [&](const BlockMenu& kind) { return *kind.id == typeid(block); });
    if (kind == allKinds().end()) throw std::invalid_argument("a block that stands in no menu");
    return *kind;
}

static std::vector<BlockParameter> parametersOf(const rec::Type& type, void* owner) {
    std::vector<BlockParameter> parameters;
    for (const rec::Field& field : type.fields) parameters.emplace_back(field, owner);
    return parameters;
}

std::vector<BlockParameter> BlockUtils::GetParameters(Block& block) {
    // Fields are described relative to the class itself, which need not start where Block does.
    return parametersOf(GetMenu(block).type(), dynamic_cast<void*>(&block));
}

int BlockUtils::GetHashCode(Block& block) {
    // Unsigned, so that overflow wraps instead of being undefined. As each step multiplies by 23,
    // the order of the parameters counts.
    uint32_t hash = 17;
    for (const BlockParameter& parameter : GetParameters(block))
        hash = hash * 23 + uint32_t(parameter.GetHashCode());
    return int(hash);
}

std::string BlockUtils::ToText(Block& block) {
    std::string text = "- block: " + std::string(GetMenu(block).block) + "\n";
    for (const BlockParameter& parameter : GetParameters(block))
        text += str("  ", parameter.name, ": ", parameter.ToString(), '\n');
    return text;
}

// --- Parameters

const void* BlockParameter::as(const rec::Type& type) const {
    if (&type != type_) throw std::invalid_argument(str(name, " is no ", type.name, " but ", type_->name));
    return value_;
}

std::string BlockParameter::json() const {
    std::string text;
    rec::writeJson(text, value_, *type_);
    return text;
}

std::string BlockParameter::ToString() const {
    int number = 0;
    const std::string text = json();
    const bool named = type_->kind == rec::Kind::Enum && rec::readText(text, &number, rec::typeOf<int>());
    return named ? std::string(type_->enumInfo->name(number)) : text;
}

// Null and the empty string give 0. Otherwise base, 17 * 23 * 23 = 8993, is added: false gives
// 8993, true 8994 and an int of 5 gives 8998. Text that doesn't read as an int goes through
// std::hash, whose results may differ between program runs, so they aren't fit for storing.
int BlockParameter::GetHashCode() const {
    constexpr int base = 17 * 23 * 23;
    const std::string text = json();
    if (text == "null" || text == "\"\"") return 0;
    int number = text == "true";
    if (type_->kind != rec::Kind::Bool && !rec::readText(text, &number, rec::typeOf<int>()))
        number = int(std::hash<std::string>()(text));
    return int(uint32_t(base) + uint32_t(number));
}

std::vector<BlockParameter> BlockParameter::parameters() const {
    if (type_->kind == rec::Kind::Record) return parametersOf(*type_, value_);
    if (type_->kind != rec::Kind::Ref || !type_->fill || !type_->look(value_)) return {};
    return parametersOf(*type_->element, type_->fill(value_, false));
}
