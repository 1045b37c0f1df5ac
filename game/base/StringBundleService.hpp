#pragma once
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/Text.hpp"
#include "game/base/BeanContainer.hpp"

class SettingService;

/// Every text that the player reads, by key, in the player's language.
class StringBundleService : public Object {
  public:
    using Values = std::vector<std::string>;

    std::unordered_map<std::string, std::unordered_map<std::string, std::string>> bundleSet;
    AutoWired<SettingService> settingService;
    std::set<std::string> supportLangs;  // which the bundles speak; "lang.ko" is a language's own name
    bool isReady = false;

    bool Initialize();
    std::string language();
    bool Has(const std::string& key) const;
    /// A key without a text answers itself in small letters, with a line in the log.
    std::string Get(const std::string& key);
    /// Fills {0}, {1} … of the key's text: Get("item.count", 3, name).
    template <class First, class... Rest>
    std::string Get(const std::string& key, const First& first, const Rest&... rest) {
        return Format(Get(key), Values{str(first), str(rest)...});
    }
    std::string Get(const std::string& key, const Values& values) { return Format(Get(key), values); }
    /// Empty when the format can't be filled. Korean particles {0}[A|B] follow the value before them.
    std::string Format(const std::string& format, const Values& values);

    // A text with the Korean particle that fits its last syllable; unchanged in any other language.
    std::string GetWithEeGa(const std::string& key);
    std::string GetWithEeGaValue(const std::string& text);
    std::string GetWithEulReul(const std::string& key);
    std::string GetWithEulReulValue(const std::string& text);
    std::string GetWithRoEuro(const std::string& key);
    std::string GetWithRoEuroValue(const std::string& text);
    /// The final consonant of the last syllable, 0 for none.
    static int GetJong(const std::string& text);
    static bool HasJong(const std::string& text) { return GetJong(text) > 0; }

    void AddString(const std::string& key, const std::string& lang, const std::string& value);
    void LoadTsv(const std::string& text);
    void LoadAllBundle(const std::string& path);
    void LoadFromBundle(const std::string& path);

    /// Of the device: "en", "ko", "zh-hant" …
    static std::string GetLanguageCode();
    /// From the way systems write it: "zh_TW.UTF-8".
    static std::string ToLanguageCode(const std::string& systemLanguage);
    /// The same code; that of English for one that nobody knows.
    static std::string ToSystemLanguage(const std::string& code);
    /// The English name of a language: "Korean".
    static std::string GetTextFor(const std::string& code);

  private:
    std::string withParticle(const std::string& text, const char* afterConsonant, const char* otherwise);
    static std::string preprocessJosa(const std::string& text, const Values& values);
};
