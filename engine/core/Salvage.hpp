#pragma once
#include "engine/core/Record.hpp"

namespace rec {
struct Damage {
    std::vector<std::string> faults;  // values left out, each with its place
    bool isTorn = false;              // the text is no whole JSON
};
/// Reads all that is sound: a value that doesn't fit keeps its default, or gets the nearest number that does.
/// Of a torn text that writeJson wrote, only the values at the fault are lost.
Damage salvageJson(std::string_view text, void* object, const Type& type);

template <class T>
Damage salvage(std::string_view text, T& object) {
    return salvageJson(text, &object, typeOf<T>());
}
}  // namespace rec
