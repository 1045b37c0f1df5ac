/*
 * Shows a text letter by letter, with colour tags counting as no letters. Write steps a count
 * upwards and hands on what Visible makes of it: the letters so far, then the rest made
 * transparent, so the string holds all letters from the start.
 */
#include "game/app/TypedText.hpp"

namespace {
/// The length of the tag that begins here, or 0.
size_t tagAt(const std::string& text, size_t at) {
    if (text.compare(at, 7, "<color=") != 0 && text.compare(at, 8, "</color>") != 0) return 0;
    const size_t end = text.find('>', at);
    return end == std::string::npos ? 0 : end + 1 - at;
}
}  // namespace

std::string TypedText::Visible(const std::string& text, size_t shown) {
    std::string front, hidden;
    int open = 0;
    for (size_t at = 0, letters = 0; at < text.size();) {
        if (const size_t tag = tagAt(text, at)) {
            // Tags after the last shown letter are dropped, or their colours would show in the
            // transparent rest.
            if (letters < shown) {
                front.append(text, at, tag);
                open += text[at + 1] == '/' ? -1 : 1;
            }
            at += tag;
            continue;
        }
        const size_t end = utf8::after(text, at);
        (letters++ < shown ? front : hidden).append(text, at, end - at);
        at = end;
    }
    // With two of four letters shown and the second and third red, the red tag is closed here,
    // ahead of the hidden letters.
    for (; open > 0; --open) front += "</color>";
    return front + "<color=#FFFFFF00>" + hidden + "</color>";
}

size_t TypedText::Length(const std::string& text) {
    size_t letters = 0;
    for (size_t at = 0; at < text.size();) {
        const size_t tag = tagAt(text, at);
        if (!tag) ++letters;
        at = tag ? at + tag : utf8::after(text, at);
    }
    return letters;
}

Routine<> TypedText::Write(std::string text, int step, float speed, bool scaled,
                           std::function<void(const std::string&)> show) {
    text += " _";  // the last letter never comes: it keeps the place of a cursor
    const size_t length = Length(text);
    // For ab the length is 4, so with a step of 1 the counts are 1, 2 and 3. A step of 0 would
    // never end.
    for (size_t shown = 1; shown < length; shown += size_t(step)) {
        show(Visible(text, shown));
        if (scaled) {
            co_await seconds(1 / speed);
        } else {
            co_await realSeconds(1 / speed);
        }
    }
}
