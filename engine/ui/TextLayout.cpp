#include "engine/ui/TextLayout.hpp"

#include <unicode/ubrk.h>

namespace {
/// Reads "<color=…>" or "</color>" at the start of `s` and answers its length, 0 if there is neither.
size_t readTag(std::string_view s, std::optional<Color>& begins) {
    begins.reset();
    if (s.starts_with("</color>")) return 8;
    constexpr std::string_view opening = "<color=";
    size_t end = s.substr(0, 64).find('>');
    if (!s.starts_with(opening) || end == s.npos) return 0;
    std::string_view value = s.substr(opening.size(), end - opening.size());
    if (value.size() > 1 && (value.front() == '"' || value.front() == '\'') && value.front() == value.back())
        value = value.substr(1, value.size() - 2);
    Color color;
    if (!Color::fromText(value, color)) return 0;
    begins = color;
    return end + 1;
}

bool isHangulAt(std::string_view s, size_t i) {
    return i + 2 < s.size() && uint8_t(s[i]) >= 0xEA && uint8_t(s[i]) <= 0xED;
}

/// Small accents above others need more room between the lines.
bool hasStackedAccents(std::string_view s) {
    for (size_t i = 0; i + 1 < s.size(); ++i) {
        uint8_t a = s[i], b = s[i + 1];
        if ((a == 0xE1 && (b == 0xBA || b == 0xBB)) || a == 0xCC) return true;
    }
    return false;
}

UBreakIterator* lineBreaks() {
    static UBreakIterator* made = [] {
        UErrorCode status = U_ZERO_ERROR;
        UBreakIterator* it = ubrk_open(UBRK_LINE, "", nullptr, 0, &status);
        if (U_SUCCESS(status)) return it;
        log::error(str("No rules for line breaks: ", u_errorName(status)));
        return static_cast<UBreakIterator*>(nullptr);
    }();
    return made;
}
}  // namespace

void TextLayout::set(const std::string& source, FontCut cut) {
    if (font_ && source == source_ && cut == cut_) return;
    bool sameCut = font_ && cut == cut_;
    source_ = source;
    cut_ = cut;
    std::string before = std::move(plain_);
    readTags();
    if (!sameCut || plain_ != before) shape();
}

void TextLayout::readTags() {
    plain_.clear();
    spans_.clear();
    std::vector<Span> open;
    std::string_view s = source_;
    for (size_t i = 0; i < s.size();) {
        std::optional<Color> begins;
        size_t tag = s[i] == '<' ? readTag(s.substr(i), begins) : 0;
        if (!tag) {
            if (s[i] != '\r') plain_ += s[i];
            ++i;
            continue;
        }
        i += tag;
        if (begins) {
            open.push_back({0, *begins, false});
        } else if (!open.empty()) {
            open.pop_back();
        }
        Span now = open.empty() ? Span{0, {}, true} : open.back();
        now.at = uint32_t(plain_.size());
        if (!spans_.empty() && spans_.back().at == now.at) spans_.pop_back();
        spans_.push_back(now);
    }
}

void TextLayout::shape() {
    font_ = &Font::get(cut_, Font::writingOf(plain_));
    step_ = std::max(font_->lineHeight, hasStackedAccents(plain_) ? 16 : 0);
    letters_.clear();
    paragraphs_.clear();
    mayBegin_.clear();
    naturalWidth_ = 0;
    broken_ = before_ = {};
    std::string_view s = plain_;
    for (size_t from = 0; from <= s.size();) {
        size_t to = std::min(s.find('\n', from), s.size());
        auto first = uint32_t(letters_.size());
        font_->shape(s.substr(from, to - from), uint32_t(from), letters_);
        auto end = uint32_t(letters_.size());
        paragraphs_.push_back({first, end, uint32_t(from), uint32_t(to), widthOf(first, end)});
        naturalWidth_ = std::max(naturalWidth_, paragraphs_.back().width);
        from = to + 1;
    }
}

int TextLayout::widthOf(uint32_t first, uint32_t end) const {
    int width = 0;
    for (uint32_t i = first; i < end; ++i) width += letters_[i].advance;
    return width;
}

void TextLayout::breakLines(int width) {
    if (width < 0 || width >= naturalWidth_) width = -1;
    if (width == broken_.width) return;
    std::swap(broken_, before_);
    if (width == broken_.width) return;
    broken_ = {.width = width};
    for (const Paragraph& p : paragraphs_) {
        if (width < 0 || p.width <= width) {
            broken_.lines.push_back({p.first, p.end, p.width});
        } else {
            breakParagraph(p, width);
        }
    }
}

void TextLayout::breakParagraph(const Paragraph& p, int width) {
    if (mayBegin_.empty()) {
        mayBegin_.resize(letters_.size());
        for (const Paragraph& each : paragraphs_) findBreaks(each);
    }
    auto isSpace = [&](uint32_t i) { return plain_[letters_[i].at] == ' '; };
    auto close = [&](uint32_t first, uint32_t end) {
        uint32_t last = end;
        while (last > first && isSpace(last - 1)) --last;  // they hang over the edge
        broken_.lines.push_back({first, last, widthOf(first, last)});
    };
    uint32_t first = p.first, lastBreak = p.first;
    int x = 0;
    for (uint32_t i = p.first; i < p.end; ++i) {
        if (mayBegin_[i]) lastBreak = i;
        x += letters_[i].advance;
        if (x <= width || isSpace(i) || i == first) continue;
        // A word longer than the line is cut where it must be, but no mark loses its letter.
        broken_.cutsWords = broken_.cutsWords || lastBreak == first;
        uint32_t next = lastBreak > first ? lastBreak : i;
        while (next > first + 1 && letters_[next].advance == 0) --next;
        close(first, next);
        first = lastBreak = next;
        x = widthOf(first, i + 1);
    }
    close(first, p.end);
}

void TextLayout::findBreaks(const Paragraph& p) {
    UBreakIterator* breaks = lineBreaks();
    if (!breaks || p.first == p.end) return;
    std::string_view s = std::string_view(plain_).substr(p.from, p.to - p.from);
    UErrorCode status = U_ZERO_ERROR;
    UText text = UTEXT_INITIALIZER;
    utext_openUTF8(&text, s.data(), int64_t(s.size()), &status);
    ubrk_setUText(breaks, &text, &status);
    uint32_t letter = p.first;
    for (int at; U_SUCCESS(status) && (at = ubrk_next(breaks)) != UBRK_DONE && at < int(s.size());) {
        // Korean words stay whole, as in print.
        if (isHangulAt(s, at) && isHangulAt(s, utf8::before(s, at))) continue;
        while (letter < p.end && letters_[letter].at < p.from + uint32_t(at)) ++letter;
        if (letter < p.end) mayBegin_[letter] = true;
    }
    utext_close(&text);
}
