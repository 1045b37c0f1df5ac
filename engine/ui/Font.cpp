/*
 * Turns UTF-8 text into placed letters, and letters into pictures. Font::shape() cuts the text
 * into runs by script; HarfBuzz shapes each run and asks back through callbacks, find() for the
 * glyph and FontFace for its width. Pictures cost more, so drawn() makes them at first use. An id
 * joins a face's place in faces_ (top eight bits) with FreeType's glyph index, and whoever takes
 * an id has to split it that way. The runs of a Font share one HarfBuzz buffer, so each result is
 * copied out before the next run.
 */
#include "engine/ui/Font.hpp"

#include <ft2build.h>
#include <hb.h>

#include <sstream>
#include FT_FREETYPE_H

// Fonts are never freed: letters of texts that live to the end point into them.
namespace {
// Id 0x01000005 is glyph 5 of the second face; ids of the first face equal the plain glyph index.
constexpr uint32_t faceShift = 24, indexMask = (1u << faceShift) - 1;

/// Decodes the letter at `i` and steps over it; damaged bytes read as U+FFFD.
uint32_t nextCharacter(std::string_view s, size_t& i) {
    hb_codepoint_t c = 0xFFFD;
    unsigned char first = s[i++];
    // -1 marks bytes that can't begin a character: continuation bytes, 0xC0 and 0xC1, and 0xF5
    // upwards.
    int more = first < 0x80   ? 0
               : first < 0xC2 ? -1
               : first < 0xE0 ? 1
               : first < 0xF0 ? 2
               : first < 0xF5 ? 3
                              : -1;
    if (more < 0) return c;
    // The mask keeps the payload of the first byte. For E3 81 82 it leaves 3; the loop makes 0xC1
    // of it, then 0x3042.
    c = more == 0 ? first : first & (0x3F >> more);
    for (; more > 0; --more) {
        // The byte that doesn't fit isn't stepped over, so the next call reads it as the start of
        // a letter.
        if (i >= s.size() || !utf8::continues(s[i])) return 0xFFFD;
        c = c << 6 | (s[i++] & 0x3F);
    }
    return c;
}

bool isThai(uint32_t c) { return c >= 0xE00 && c < 0xE80; }
bool isHangul(uint32_t c) {
    return (c >= 0xAC00 && c < 0xD7B0) || (c >= 0x1100 && c < 0x1200) || (c >= 0x3130 && c < 0x3190);
}
/// Spaces that the shaper makes from the ordinary one, in their right widths.
bool isMadeSpace(uint32_t c) { return (c >= 0x2000 && c <= 0x200A) || c == 0x202F || c == 0x205F; }

FT_Library library() {
    static FT_Library made = [] {
        FT_Library l = nullptr;
        FT_Init_FreeType(&l);
        return l;
    }();
    return made;
}

FontFace& cutFace(FontCut cut) {
    static auto& faces = *new std::array<std::unique_ptr<FontFace>, 4>;
    auto& face = faces[size_t(cut)];
    if (!face) {
        static constexpr const char* names[] = {"text", "bold", "display", "tall"};
        face = std::make_unique<FontFace>(str(Files::generated(), "/Art/", names[size_t(cut)], ".bdf"), 0);
    }
    return *face;
}

/// Has everything; Debian's package fonts-unifont.
FontFace& unifont(bool japanese) {
    static auto& faces = *new std::array<std::unique_ptr<FontFace>, 2>;
    auto& face = faces[japanese];
    if (face) return *face;
    std::string found;
    for (const char* folder : {"/usr/share/fonts/opentype/unifont/", "/usr/share/fonts/unifont/"})
        for (const char* name : {japanese ? "unifont_jp.otf" : "unifont.otf", "unifont.otf"})
            if (found.empty() && Files::exists(str(folder, name))) found = str(folder, name);
    if (found.empty())
        log::error("The font Unifont is missing: Asian letters can't be shown. Install fonts-unifont.");
    // Without a file the face stays empty and has index 0 for every character. It is kept all the
    // same, so the message comes once for each of the two forms.
    face = std::make_unique<FontFace>(found, 16);
    return *face;
}
}  // namespace

void Glyph::trim(int before, int after) {
    // Once drawn, x also contains the bitmap's own offset, which a new value would wipe out.
    // Before that, repeated calls give the same result: with left 3 and right 9, trim(1, 1) sets x
    // to -2 and the advance to 8.
    if (drawn) return;
    x = before - left;
    advance = right + x + after;
}

FontFace::FontFace(const std::string& file, int size) {
    if (file.empty()) return;
    if (FT_New_Face(library(), file.c_str(), 0, &face_)) {
        face_ = nullptr;
        log::error(str("Can't read the font ", file));
        return;
    }
    if (size) {
        FT_Set_Pixel_Sizes(face_, 0, size);
    } else {
        FT_Select_Size(face_, 0);
    }
}

uint32_t FontFace::index(uint32_t character) const { return face_ ? FT_Get_Char_Index(face_, character) : 0; }

Glyph& FontFace::glyph(uint32_t index) {
    // Each index is measured once; one that fails to load stays at zero and isn't tried again. The
    // map may grow without moving its glyphs, which the pointers in Letter depend on.
    auto [at, isNew] = glyphs_.try_emplace(index);
    Glyph& g = at->second;
    if (!isNew || !face_ || FT_Load_Glyph(face_, index, FT_LOAD_TARGET_MONO | FT_LOAD_NO_HINTING)) return g;
    const FT_Glyph_Metrics& m = face_->glyph->metrics;
    g.advance = int(m.horiAdvance >> 6);
    g.left = int(m.horiBearingX >> 6);
    // FreeType counts in 64ths of a dot. The left edge rounds down and the right one up, so that
    // no dot is cut: an end at 352 (5.5 dots) gives 6.
    g.right = int((m.horiBearingX + m.width + 63) >> 6);
    return g;
}

void FontFace::draw(Glyph& g, uint32_t index) {
    // Set before anything can fail, so that a blank or broken letter isn't rendered again at each
    // use.
    g.drawn = true;
    if (!face_ || FT_Load_Glyph(face_, index, FT_LOAD_RENDER | FT_LOAD_TARGET_MONO | FT_LOAD_NO_HINTING))
        return;
    const FT_Bitmap& bits = face_->glyph->bitmap;
    int w = int(bits.width), h = int(bits.rows);
    auto set = [&](int x, int y) {
        // A byte holds eight dots, the leftmost in the highest bit. Places outside the bitmap
        // count as empty, which lets the loops below reach past its edges.
        return x >= 0 && y >= 0 && x < w && y < h && bits.buffer[y * bits.pitch + x / 8] >> (7 - x % 8) & 1;
    };
    constexpr uint32_t white = 0xFFFFFFFF;
    std::vector<uint32_t> dots(w * h), rim((w + 2) * (h + 2));
    bool any = false;
    // Starts and ends one dot outside the letter, for the rim: a rim dot is set if it or one of
    // its eight neighbours belongs to the letter.
    for (int y = -1; y <= h; ++y)
        for (int x = -1; x <= w; ++x) {
            if (set(x, y)) {
                dots[y * w + x] = white;
                any = true;
            }
            for (int dy = -1; dy <= 1; ++dy)
                for (int dx = -1; dx <= 1; ++dx)
                    if (set(x + dx, y + dy)) rim[(y + 1) * (w + 2) + x + 1] = white;
        }
    if (!any) return;
    // Added, since trim() may have left a shift in x.
    g.x += face_->glyph->bitmap_left;
    // FreeType gives the top edge above the baseline: a top of 10 with 12 rows puts the lower edge
    // at -2.
    g.y = face_->glyph->bitmap_top - h;
    g.width = w;
    g.height = h;
    g.dots = Sprite::fromPixels(w, h, dots.data());
    g.rim = Sprite::fromPixels(w + 2, h + 2, rim.data());
}

Writing Font::writingOf(std::string_view text) {
    Writing found = Writing::Small;
    for (size_t i = 0; i < text.size();) {
        // Such bytes begin characters below U+0800 or continue one, and the ranges asked for start
        // higher, so they needn't be decoded.
        if (uint8_t(text[i]) < 0xE0) {
            ++i;
            continue;
        }
        uint32_t c = nextCharacter(text, i);
        // Kana settle it at once. The other ranges only note Asian and read on, because kana may
        // still follow.
        if (c >= 0x3041 && c < 0x3100) return Writing::Japanese;
        if (isThai(c) || isHangul(c) || (c >= 0x2E80 && c < 0xA000) || (c >= 0xF900 && c < 0xFB00) ||
            (c >= 0xFF00 && c < 0xFFF0) || (c >= 0x20000 && c < 0x30000))
            found = Writing::Asian;
    }
    return found;
}

Font& Font::get(FontCut cut, Writing writing) {
    static auto& fonts = *new std::map<std::pair<FontCut, Writing>, std::unique_ptr<Font>>;
    auto& font = fonts[{cut, writing}];
    if (!font) font.reset(new Font(cut, writing));
    return *font;
}

Font::Font(FontCut cut, Writing writing) : writing_(writing) {
    // The kerning and the measures below follow the changed cut too, though get() still keeps a
    // Font for each cut asked for.
    if (writing != Writing::Small && cut != FontCut::Display) cut = FontCut::Tall;
    bool large = cut == FontCut::Display || cut == FontCut::Tall;
    ascent = large ? 14 : 11;
    lineHeight = large ? 18 : 14;
    faces_ = {&cutFace(cut)};
    readKerning(cut == FontCut::Text      ? "text"
                : cut == FontCut::Bold    ? "bold"
                : cut == FontCut::Display ? "display"
                                          : "tall");

    hb_font_funcs_t* functions = hb_font_funcs_create();
    hb_font_funcs_set_nominal_glyph_func(
        functions,
        [](hb_font_t*, void* font, hb_codepoint_t c, hb_codepoint_t* glyph, void*) -> hb_bool_t {
            return (*glyph = static_cast<Font*>(font)->find(c)) != 0;
        },
        nullptr, nullptr);
    hb_font_funcs_set_glyph_h_advance_func(
        functions,
        [](hb_font_t*, void* font, hb_codepoint_t id, void*) -> hb_position_t {
            return static_cast<Font*>(font)->faces_[id >> faceShift]->glyph(id & indexMask).advance;
        },
        nullptr, nullptr);
    // A font without tables of its own: letters and widths come from here.
    shaper_ = hb_font_create(hb_face_create_for_tables(
        [](hb_face_t*, hb_tag_t, void*) -> hb_blob_t* { return nullptr; }, nullptr, nullptr));
    // With a scale of 1 the shaper's units are whole dots, the same as the advances from the
    // callback.
    hb_font_set_scale(shaper_, 1, 1);
    hb_font_set_funcs(shaper_, functions, this, nullptr);
    buffer_ = hb_buffer_create();
    hb_buffer_set_cluster_level(buffer_, HB_BUFFER_CLUSTER_LEVEL_MONOTONE_CHARACTERS);
}

/// Lines: cut, step in dots, the letters before, the letters after.
void Font::readKerning(std::string_view cut) {
    std::string table;
    Files::read(Files::generated() + "/Art/kerning.txt", table);
    std::istringstream lines(table);
    // Each accepted line owns one bit in Pairs, so reading stops when the bits run out.
    for (std::string line; std::getline(lines, line) && steps_.size() < Pairs().size();) {
        if (line.compare(0, cut.size() + 1, std::string(cut) + " ")) continue;
        std::istringstream words(line.substr(cut.size()));
        std::string letters[2];
        int step = 0;
        if (!(words >> step >> letters[0] >> letters[1])) continue;
        for (int side : {0, 1})
            for (size_t i = 0; i < letters[side].size();)
                if (uint32_t glyph = faces_[0]->index(nextCharacter(letters[side], i)))
                    (side ? after_ : before_)[glyph].set(steps_.size());
        // Only now does the line count: until here steps_.size() was its own number, used for the
        // bits above.
        steps_.push_back(step);
    }
}

int Font::kerning(uint32_t before, uint32_t after) const {
    auto b = before_.find(before), a = after_.find(after);
    if (b == before_.end() || a == after_.end()) return 0;
    Pairs both = b->second & a->second;
    if (both.none()) return 0;
    size_t line = both._Find_first();
    return steps_[line];
}

uint32_t Font::find(uint32_t character) const {
    if (isMadeSpace(character)) return 0;
    if (uint32_t own = faces_[0]->index(character)) return own;
    // Shaping is const, yet the first letter that the cut lacks brings in the second face. It must
    // stand at place 1, because the id returned below says so.
    auto& faces = const_cast<Font*>(this)->faces_;
    if (faces.size() == 1)
        faces.push_back(&unifont(writing_ == Writing::Japanese));  // only when it is needed: it is large
    uint32_t other = faces[1]->index(character);
    // In squares of one size Korean words fall apart, and so do Thai ones after thin vowels.
    if (isHangul(character)) faces[1]->glyph(other).trim(0, 2);
    // The shaper asks for the glyph before its width, so it already gets the trimmed advance.
    if (character == 0xE30 || character == 0xE32 || (character >= 0xE40 && character <= 0xE44))
        faces[1]->glyph(other).trim(1, 1);
    return other ? other | 1u << faceShift : 0;
}

void Font::shape(std::string_view text, uint32_t at, std::vector<Letter>& letters) const {
    // Runs by script: only Thai and Korean have rules of their own among the game's languages.
    size_t from = 0;
    int script = 0;
    for (size_t i = 0; i < text.size();) {
        size_t start = i;
        uint32_t c = nextCharacter(text, i);
        int own = isThai(c)     ? HB_SCRIPT_THAI
                  : isHangul(c) ? HB_SCRIPT_HANGUL
                  : c > 0x40    ? HB_SCRIPT_LATIN
                                : 0;
        // Blanks, digits and signs up to "@" have no script and stay in the run they follow; at
        // the start they join the first run. A text of nothing else goes out as Latin at the end.
        if (!own || own == script) continue;
        if (script) {
            shapeRun(text, from, start, at, script, letters);
            from = start;
        }
        script = own;
    }
    if (from < text.size()) shapeRun(text, from, text.size(), at, script ? script : HB_SCRIPT_LATIN, letters);
}

void Font::shapeRun(std::string_view text, size_t from, size_t to, uint32_t at, int script,
                    std::vector<Letter>& letters) const {
    hb_buffer_reset(buffer_);
    // The reset has put the cluster level back to its default. At this level marks keep their own
    // byte positions instead of sharing their base letter's.
    hb_buffer_set_cluster_level(buffer_, HB_BUFFER_CLUSTER_LEVEL_MONOTONE_CHARACTERS);
    // HarfBuzz gets the whole text and the run's place in it: clusters then count from the start
    // of the text, and `at` only adds where that text itself begins.
    hb_buffer_add_utf8(buffer_, text.data(), int(text.size()), unsigned(from), int(to - from));
    hb_buffer_set_direction(buffer_, HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer_, hb_script_t(script));
    hb_buffer_set_language(buffer_, HB_LANGUAGE_INVALID);
    hb_shape(shaper_, buffer_, nullptr, 0);

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer_, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer_, nullptr);
    letters.reserve(letters.size() + count);
    for (unsigned i = 0; i < count; ++i) {
        uint32_t id = infos[i].codepoint;
        // Kerning widens or narrows the letter before, also across two runs. The first letter of a
        // text is left out, as the vector may end with letters of an earlier call.
        if (!letters.empty() && i + from > 0) letters.back().advance += kerning(letters.back().id, id);
        letters.push_back({&faces_[id >> faceShift]->glyph(id & indexMask), id, at + infos[i].cluster,
                           places[i].x_offset, places[i].y_offset, places[i].x_advance});
    }
}

const Glyph& Font::drawn(const Letter& letter) const {
    if (!letter.glyph->drawn) faces_[letter.id >> faceShift]->draw(*letter.glyph, letter.id & indexMask);
    return *letter.glyph;
}
