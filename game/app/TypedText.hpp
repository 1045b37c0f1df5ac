#pragma once
#include <string>

/// A text that is being written: its letters beyond the first `shown` are see-through, so that nothing moves
/// when they come. Coloured spans stay what they are and don't count.
struct TypedText {
    static std::string Visible(const std::string& text, size_t shown);
    static size_t Length(const std::string& text);
};
