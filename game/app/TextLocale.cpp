#include "game/app/TextLocale.hpp"

#include "engine/ui/Text.hpp"
#include "game/app/App.hpp"
#include "game/app/WdInputService.hpp"
#include "game/base/StringBundleService.hpp"

REGISTER(TextLocale);

namespace {
auto& textLocales = *new std::vector<Ref<TextLocale>>;
}

void TextLocale::fields(rec::Fields& v) { v("key", key); }

void TextLocale::onCreate() {
    if (!App::ready) return;
    Refresh();
    std::erase_if(textLocales, [](const Ref<TextLocale>& t) { return !t; });
    textLocales.push_back(this);
}

void TextLocale::Refresh() {
    const auto texts = BeanContainer::GetBean<StringBundleService>();
    const auto input = BeanContainer::GetBean<WdInputService>();
    if (Text* text = get<Text>(); text && texts && texts->isReady && input)
        text->text = texts->Get(input->KeyForDevice(key));
}

void TextLocale::RefreshAll() {
    for (const Ref<TextLocale>& t : std::vector<Ref<TextLocale>>(textLocales))
        if (t) t->Refresh();
}
