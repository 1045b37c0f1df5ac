/*
 * Loads tables of texts into a map from key to language to text, and answers lookups from it. At
 * the start the bundle folder is read file by file; LoadTsv splits each into rows and AddString
 * stores one cell at a time. Get turns the asked key into the written one and looks for the
 * player's language first. Format puts values into a text, after preprocessJosa has chosen the
 * particles if the language is Korean. The language is taken from the settings at each lookup, so
 * changing it needs no reload.
 */
#include "game/base/StringBundleService.hpp"

#include <charconv>
#include <cstdlib>
#include <stdexcept>

#include "engine/core/Files.hpp"
#include "engine/core/Log.hpp"
#include "game/base/CsvParser.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/base/SettingService.hpp"
#include "game/base/Utilities.hpp"

BEAN(Service, StringBundleService);

namespace {
struct Language {
    const char *code, *name;
};
// Only bundle columns headed by one of these codes are loaded, and ToSystemLanguage answers
// English for a code that isn't here. The codes are compared exactly, so they stay in small
// letters.
constexpr Language languages[] = {{"af", "Afrikaans"},
                                  {"ar", "Arabic"},
                                  {"eu", "Basque"},
                                  {"be", "Belarusian"},
                                  {"bg", "Bulgarian"},
                                  {"ca", "Catalan"},
                                  {"zh", "Chinese(Simplified)"},
                                  {"cs", "Czech"},
                                  {"da", "Danish"},
                                  {"nl", "Dutch"},
                                  {"en", "English"},
                                  {"et", "Estonian"},
                                  {"fo", "Faroese"},
                                  {"fi", "Finnish"},
                                  {"fr", "French"},
                                  {"de", "German"},
                                  {"el", "Greek"},
                                  {"he", "Hebrew"},
                                  {"hu", "Hungarian"},
                                  {"is", "Icelandic"},
                                  {"id", "Indonesian"},
                                  {"it", "Italian"},
                                  {"ja", "Japanese"},
                                  {"ko", "Korean"},
                                  {"lv", "Latvian"},
                                  {"lt", "Lithuanian"},
                                  {"no", "Norwegian"},
                                  {"pl", "Polish"},
                                  {"pt", "Portuguese"},
                                  {"ro", "Romanian"},
                                  {"ru", "Russian"},
                                  {"hr", "SerboCroatian"},
                                  {"sk", "Slovak"},
                                  {"sl", "Slovenian"},
                                  {"es", "Spanish"},
                                  {"sv", "Swedish"},
                                  {"th", "Thai"},
                                  {"tr", "Turkish"},
                                  {"uk", "Ukrainian"},
                                  {"vi", "Vietnamese"},
                                  {"zh-hans", "Chinese(Simplified)"},
                                  {"zh-hant", "Chinese(Traditional)"}};

std::string lowerCase(std::string text) {
    for (char& c : text)
        if (c >= 'A' && c <= 'Z') c = char(c + 32);
    return text;
}

/// A thing's name is written once: who asks for "enemy.105.name" reads "enemy.name.105", and a curio is
/// called like what lies in the bag.
std::string writtenKey(const std::string& key) {
    // AddString doesn't translate keys, so a bundle must use the third form: a row
    // "enemy.105.name" would be stored, but Get wouldn't find it.
    static constexpr struct {
        std::string_view before, after, written;
    } others[] = {{"enemy.", ".name", "enemy.name."},
                  {"object.", ".name", "object.name."},
                  {"pet.", ".name", "pet.name."},
                  {"building.", ".name", "bd.name."},
                  {"artifact.name.", "", "mat.name."}};
    const std::string_view text = key;
    // The key must be longer than both ends together, so that something is left between them:
    // "artifact.name.12" becomes "mat.name.12", while "enemy.name" stays as it is.
    for (auto [before, after, written] : others)
        if (text.size() > before.size() + after.size() && text.starts_with(before) && text.ends_with(after))
            return str(written, text.substr(before.size(), text.size() - before.size() - after.size()));
    return key;
}

/// Trims each line; the table drops the empty ones.
std::string tidied(const std::string& text) {
    std::string out;
    for (const std::string& line : StringUtil::Lines(text)) out += StringUtil::Trim(line) + "\n";
    return out;
}

// Decodes the last UTF-8 character. The text mustn't be empty, which GetJong checks. A character
// of four bytes gives 0, which is enough here since Hangul syllables take three.
char32_t lastCharacter(const std::string& text) {
    const size_t at = utf8::before(text, text.size());
    auto byte = [&](size_t i) { return char32_t(i < text.size() ? text[i] & 0x3F : 0); };
    unsigned char lead = static_cast<unsigned char>(text[at]);
    if (lead < 0x80) return lead;
    if (lead < 0xE0) return char32_t(lead & 0x1F) << 6 | byte(at + 1);
    // The bytes EA B2 80 give A000 | C80 | 0 = AC80, the syllable 검.
    if (lead < 0xF0) return char32_t(lead & 0x0F) << 12 | byte(at + 1) << 6 | byte(at + 2);
    return 0;
}

bool parseIndex(std::string_view text, size_t& index) {
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), index);
    // The whole text must be a number: an empty one, "-1" and "1a" are refused, as is a number too
    // large for size_t.
    return error == std::errc{} && end == text.data() + text.size();
}

/// Replaces {0}, {1} … by the values; doubled braces stand for single ones.
std::string fill(const std::string& format, const StringBundleService::Values& values) {
    // With the value "3", the format "{0}/{{1}}" becomes "3/{1}".
    std::string out;
    for (size_t i = 0; i < format.size(); ++i) {
        char c = format[i];
        if (c != '{' && c != '}') {
            out += c;
        } else if (i + 1 < format.size() && format[i + 1] == c) {
            out += c;
            ++i;
        } else {
            size_t end = format.find('}', i), index = 0;
            // A lone closing brace, an opening one that is never closed, anything but a number
            // between them or an index past the values throws; Format catches it.
            if (c == '}' || end == format.npos || !parseIndex(format.substr(i + 1, end - i - 1), index) ||
                index >= values.size())
                throw std::runtime_error("the text can't be filled");
            // The value goes straight to the result and isn't scanned again, so braces inside it
            // stay as they are.
            out += values[index];
            i = end;
        }
    }
    return out;
}
}  // namespace

bool StringBundleService::Initialize() {
    if (isReady) return true;
    // A missing folder or an empty bundle is only logged, so the service counts as ready even then
    // and Get answers with keys.
    LoadAllBundle("StringBundles");
    return isReady = true;
}

std::string StringBundleService::language() {
    return settingService->value ? settingService->value->language : "en";
}

bool StringBundleService::Has(const std::string& key) const {
    return bundleSet.contains(writtenKey(lowerCase(key)));
}

std::string StringBundleService::Get(const std::string& key) {
    std::string lower = lowerCase(key);
    // AddString stores no empty texts, so a cell left blank in the player's language falls through
    // to English, then Korean.
    if (auto texts = bundleSet.find(writtenKey(lower)); texts != bundleSet.end())
        for (const std::string& code : {language(), std::string("en"), std::string("ko")})
            if (auto text = texts->second.find(code); text != texts->second.end()) return text->second;
    if (!key.empty()) log::error("no text for " + lower);
    return lower;
}

std::string StringBundleService::Format(const std::string& format, const Values& values) {
    try {
        // Particles come first, while {0} still stands before its bracket. Once fill has replaced
        // it, nothing would tell which value the bracket follows.
        return fill(language() == "ko" ? preprocessJosa(format, values) : format, values);
    } catch (const std::exception& e) {
        log::error(std::string(e.what()) + ": " + format);
        return {};
    }
}

/// A marker {n}[A|B] takes A when value n ends in a consonant, else B.
std::string StringBundleService::preprocessJosa(const std::string& text, const Values& values) {
    // With the value "검", "{0}[은|는]" becomes "{0}은": only the bracket is resolved here, and fill
    // replaces {0} afterwards.
    std::string out;
    // Everything before this place is already in out. It moves only when a marker is resolved, so
    // text that the loop passes over is copied later.
    size_t copied = 0;
    for (size_t at = text.find('{'); at != text.npos; at = text.find('{', at)) {
        size_t close = text.find('}', at), index = 0;
        if (close == text.npos) break;
        bool isNumber = parseIndex(std::string_view(text).substr(at + 1, close - at - 1), index);
        at = close + 1;
        if (!isNumber || at >= text.size() || text[at] != '[') continue;
        size_t bar = text.find('|', at), end = text.find(']', at);
        if (bar == text.npos || end == text.npos || bar > end) continue;
        out += text.substr(copied, at - copied);
        // An index past the values makes at() throw, which Format turns into an empty text.
        out += HasJong(values.at(index)) ? text.substr(at + 1, bar - at - 1)
                                         : text.substr(bar + 1, end - bar - 1);
        copied = at = end + 1;
    }
    return out + text.substr(copied);
}

int StringBundleService::GetJong(const std::string& text) {
    // Hangul syllables start at AC00 in blocks of 28, one place for each final consonant and the
    // first for none: AC80 - AC00 = 128, and 128 % 28 = 16. A character before them gives zero or
    // less, as "A" gives -7, and HasJong takes that for no consonant.
    return text.empty() ? 0 : (int(lastCharacter(text)) - 0xAC00) % 28;
}

std::string StringBundleService::withParticle(const std::string& text, const char* afterConsonant,
                                              const char* otherwise) {
    if (language() != "ko") return text;
    // The particles are bundle texts themselves; without a text for them, the key would end up in
    // the sentence.
    return text + Get(HasJong(text) ? afterConsonant : otherwise);
}
std::string StringBundleService::GetWithEeGa(const std::string& key) { return GetWithEeGaValue(Get(key)); }
std::string StringBundleService::GetWithEeGaValue(const std::string& text) {
    return withParticle(text, "korean.ee", "korean.ga");
}
std::string StringBundleService::GetWithEulReul(const std::string& key) {
    return GetWithEulReulValue(Get(key));
}
std::string StringBundleService::GetWithEulReulValue(const std::string& text) {
    return withParticle(text, "korean.eul", "korean.reul");
}
std::string StringBundleService::GetWithRoEuro(const std::string& key) {
    return GetWithRoEuroValue(Get(key));
}
std::string StringBundleService::GetWithRoEuroValue(const std::string& text) {
    // A final rieul takes the same particle as no consonant: 칼 has 8 and gets korean.ro like 사과,
    // which has none, while 검 has 16 and gets korean.euro.
    constexpr int rieul = 8;
    return withParticle(text, GetJong(text) == rieul ? "korean.ro" : "korean.euro", "korean.ro");
}

void StringBundleService::AddString(const std::string& key, const std::string& lang,
                                    const std::string& value) {
    // An empty cell leaves no entry, which lets Get fall back, and doesn't make its language a
    // supported one.
    if (value.empty()) return;
    std::string text;
    for (size_t i = 0; i < value.size(); ++i) {
        // A backslash and an n, two characters in the bundle, become one line break; i then skips
        // the n.
        bool lineEnd = value.compare(i, 2, "\\n") == 0;
        text += lineEnd ? '\n' : value[i];
        i += lineEnd;
    }
    supportLangs.insert(lang);
    // A text loaded later replaces an earlier one with the same key and language.
    bundleSet[lowerCase(key)][lang] = std::move(text);
}

void StringBundleService::LoadTsv(const std::string& text) {
    CsvParser table;
    table.Parse(tidied(text));
    const std::vector<std::string> names = table.data.empty() ? CsvRow().data : table.data[0].data;
    auto column = [&](const char* name) {
        return size_t(std::find(names.begin(), names.end(), name) - names.begin());
    };
    // Rows may be shorter than the first; a cell beyond the end counts as empty, and AddString
    // drops it.
    auto cell = [](const CsvRow& row, size_t i) { return i < row.data.size() ? row.data[i] : std::string(); };
    const size_t key = column("key");
    if (key >= names.size()) return log::error("a string bundle without a column of keys");
    for (const Language& language : languages) {  // other columns are notes
        const size_t from = column(language.code);
        if (from >= names.size()) continue;
        for (size_t i = 1; i < table.data.size(); ++i)
            AddString(cell(table.data[i], key), language.code, cell(table.data[i], from));
    }
}

void StringBundleService::LoadAllBundle(const std::string& path) {
    const std::string folder = Files::resources() + "/" + path;
    if (!Files::isFolder(folder)) return log::error("Can not load string bundle.");
    for (const std::string& file : Files::list(folder)) LoadFromBundle(path + "/" + file);
}

void StringBundleService::LoadFromBundle(const std::string& path) {
    const std::string text = PersistenceUtil::LoadTextResource(path);
    if (text.empty()) return log::error("Can not load string bundle.");
    LoadTsv(text);
}

std::string StringBundleService::GetLanguageCode() {
    // The variables stand in the order in which POSIX lets them override each other; one that is
    // set but empty is passed over.
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(name); value && *value) return ToLanguageCode(value);
    return "en";
}

std::string StringBundleService::ToLanguageCode(const std::string& systemLanguage) {
    const std::string locale = lowerCase(systemLanguage);
    // Cuts off country, encoding and variant: "zh_tw.utf-8" gives "zh", while locale keeps the
    // rest for the Chinese choice below.
    std::string code = locale.substr(0, locale.find_first_of("_.@-"));
    if (code == "nb" || code == "nn") return "no";
    if (code == "zh") {
        // Region or script decides: "zh_tw" and "zh-hant" are traditional, "zh_cn" and a bare "zh"
        // simplified.
        bool traditional = locale.find("tw") != locale.npos || locale.find("hk") != locale.npos ||
                           locale.find("hant") != locale.npos;
        return traditional ? "zh-hant" : "zh-hans";
    }
    return ToSystemLanguage(code);
}

std::string StringBundleService::ToSystemLanguage(const std::string& code) {
    return GetTextFor(code) == "Unknown" ? "en" : code;
}

std::string StringBundleService::GetTextFor(const std::string& code) {
    for (const Language& language : languages)
        if (code == language.code) return language.name;
    // ToSystemLanguage compares with this very word, so both must change together.
    return "Unknown";
}
