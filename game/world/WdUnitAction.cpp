/*
 * Turns unit keys into text such as "Enemy-12" and back; reading throws rather than returning a
 * half-filled key.
 */
#include "game/world/WdUnitAction.hpp"

#include <stdexcept>

const WdUnitKey WdUnitKey::empty{};

std::string WdUnitKey::ToString() const { return str(rec::enumName(type), '-', no); }

WdUnitKey WdUnitKey::From(std::string_view text) {
    WdUnitKey key;
    size_t hyphen = text.find('-');
    // The first hyphen splits, so "Npc-7" gives "Npc" and "7".
    if (hyphen == text.npos || !rec::enumValue(text.substr(0, hyphen), key.type) ||
        !rec::readText(text.substr(hyphen + 1), &key.no, rec::typeOf<int>()))
        throw std::invalid_argument("\"" + std::string(text) + "\" is no unit");
    return key;
}
