/*
 * Checks the texts of the game against the rule tables and the languages against each other. Both
 * tests read one text service, which is set up at its first use and then shared. The first test
 * turns the codes of table rows into text keys and asks whether the service has them. The second
 * goes the other way, through the stored keys, and measures each language by the English text.
 */
#include <cctype>
#include <set>

#include "game/base/StringBundleService.hpp"
#include "tests/model/tables/TableCheck.hpp"

namespace {
// The static makes the lambda run once, at the first call, so Initialize is not repeated for each
// key.
StringBundleService& texts() {
    static Ref<StringBundleService> service = [] {
        auto service = make<StringBundleService>();
        service->Initialize();
        return service;
    }();
    return *service;
}

// The key is taken by value because it is changed here. It must contain a '#', else replace
// throws. "npc.#.name" with 12 becomes "npc.12.name".
void needText(std::string key, int code) {
    key.replace(key.find('#'), 1, str(code));
    check(texts().Has(key), "no text for ", key);
}
template <class Table>
void needTexts(const Table& table, const char* key) {
    for (const auto& [code, row] : table) needText(key, code);
}

// Collects each place from its '{' up to, but without, the '}': "{0} of {1}" gives "{0" and "{1".
// As a set it ignores order and repeats, so a translation may move its places around.
std::set<std::string> placesIn(const std::string& text) {
    std::set<std::string> places;
    for (size_t at = text.find('{'); at != text.npos; at = text.find('{', at + 1))
        places.insert(text.substr(at, text.find('}', at) - at));
    return places;
}
}  // namespace

TEST(Texts, WhatTheTablesNameHasItsWords) {
    needTexts(rules().enemies, "enemy.name.#");
    needTexts(rules().objets, "object.name.#");
    needTexts(rules().pets, "pet.name.#");
    needTexts(rules().npc, "npc.#.name");
    needTexts(rules().items, "item.#.name");
    needTexts(rules().hero, "hero.name.#");
    needTexts(rules().skills, "skill2.name.#");
    needTexts(rules().buildings, "bd.name.#");
    needTexts(rules().buildings, "bd.desc.#");
    needTexts(rules().materials, "mat.name.#");
    needTexts(rules().waypoints, "waypoint.name.#");
    needTexts(rules().pickaxes, "px.name.#");
    needTexts(rules().acts, "act.name.#");
    for (const auto& [code, row] : rules().skills)
        if (code < 1000)
            needText("skill2.desc.#", code);  // the others only lend their numbers to projectiles
    for (const auto& [code, row] : rules().materials)
        if (row->category != WdResourceCategory::Artifact && row->category != WdResourceCategory::PartyCard)
            needText("mat.desc.#", code);  // a curio tells what it does, a card whom it shows
}

TEST(Texts, EveryLanguageSaysWhatEnglishSays) {
    for (const std::string& language : texts().supportLangs)
        check(texts().Has("lang." + language), "no lang.", language, " in common.tsv");
    for (const auto& [key, languages] : texts().bundleSet) {
        auto english = languages.find("en");
        check(english != languages.end(), key, " has no English text");
        // Without English there is nothing to compare with, and english->second below must not be
        // read at end().
        if (english == languages.end()) continue;
        // A text without letters, such as "{0}/{1}", may be left untranslated. The unsigned char
        // matters, since isalpha is undefined for negative values.
        const bool hasWords =
            std::ranges::any_of(english->second, [](unsigned char c) { return isalpha(c); });
        for (const std::string& language : texts().supportLangs) {
            auto text = languages.find(language);
            if (text != languages.end())
                check(placesIn(text->second) == placesIn(english->second), language, ' ', key, ": \"",
                      text->second, "\" has other places than \"", english->second, '"');
            else
                check(!hasWords || key.starts_with("lang."), language, " has no text for ", key);
        }
    }
}
