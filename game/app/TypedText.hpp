#pragma once
#include <functional>
#include <string>

#include "engine/core/Routine.hpp"

/// A text that is being written: its letters beyond the first `shown` are see-through, so that nothing moves
/// when they come. Coloured spans stay what they are and don't count.
struct TypedText {
    static std::string Visible(const std::string& text, size_t shown);
    static size_t Length(const std::string& text);
    /// Writes a text, `step` letters at a time and `speed` times a second.
    static Routine<> Write(std::string text, int step, float speed, bool scaled,
                           std::function<void(const std::string&)> show);
};
