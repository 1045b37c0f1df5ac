/*
 * Fills the rows of the settings popup and writes a choice straight into the shared Setting,
 * followed by a sync. Most rows are lists: display() packs keys and texts into a menu set, a click
 * on the row opens the menu popup with it, and the chosen key comes back through the set's
 * callback. Graphics, resolution, language and landscape also lead to the title scene after an
 * alert. The world is paused from OnDisplay() to OnHide().
 */
#include "game/worldui/WduSettingPopup.hpp"

#include "engine/draw/Renderer.hpp"
#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/EnvironmentService.hpp"
#include "game/app/ScreenUtil.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduMenuPopup.hpp"
#include "game/worldui/WduWidgets.hpp"

REGISTER(WduSettingSelect);
REGISTER(WduSettingPopup);
CALLABLE(WduSettingSelect, OnClickItem);
CALLABLE(WduSettingPopup, OnClickAccount);
CALLABLE(WduSettingPopup, OnClickGDPR);
CALLABLE(WduSettingPopup, OnClickTerms);
CALLABLE(WduSettingPopup, OnClickDevKey);

namespace {
Routine<> leaveForTitle() {
    co_await App::mainUI->ShowAlertKey("setting.restart", AlertBoxType::Ok);
    App::mainUI->SwitchScene(SceneType::Intro);
}

/// For what is read at the start only. The player hears why he sees the title.
void restart() { App::mainUI->Run(leaveForTitle()); }
}  // namespace

// Called again each time the popup is displayed; the set is kept for the click that opens the
// menu, so it must be given before the first click.
void WduSettingSelect::Display(const std::string& value, Ref<WduMenuDataSet> menuSet) {
    this->menuSet = menuSet;
    SetValue(value);
}

void WduSettingSelect::OnClickItem() {
    if (Bec::instance.Can()) worldService->presenters->popups()->OpenPopup(WduPopupType::Menu, menuSet);
}

void WduSettingSelect::fields(rec::Fields& v) { v("valueText", valueText); }

// The texts are found by prefix and enum name, as in "setting.graphic." and Low, so a renamed enum
// value needs a renamed text. The callback keeps texts as a bare pointer and row as a reference:
// pass a literal, and a row that lives as long as the popup.
template <class Value>
void WduSettingPopup::displayLook(WduSettingSelect& row, Value Setting::* value, const char* texts,
                                  std::initializer_list<Value> values) {
    auto label = [this, texts](Value v) { return sbService->Get(str(texts, rec::enumName(v))); };
    std::vector<Choice> choices;
    for (Value v : values) choices.push_back({int(v), label(v)});
    display(row, label(setting().*value), choices, int(setting().*value),
            [this, &row, value, label](int key) {
                // Choosing the current value again must not throw the player out to the title.
                if (setting().*value == Value(key)) return;
                setting().*value = Value(key);
                row.SetValue(label(Value(key)));
                settingService->Sync(true);
                restart();
            });
}

void WduSettingPopup::OnDisplay(const PopupParam& param) {
    // OnHide() sets Play under the same name, "Setting"; keep the two alike.
    world()->SetState(WorldState::Pause, "Setting");
    WduPopup::OnDisplay(param);
    constexpr float height = 850, row = 63;
    // Tablets get 850 + 63 = 913, room for the landscape row that displaySwitches() turns on under
    // the same condition.
    rt()->setSize({rt()->size().x, height + (ScreenUtil::IsTablet() ? row : 0)});
    displayVolume(*bgm, &Setting::bgmVolume, [this](int volume) { playMusic(volume); });
    displayVolume(*soundFx, &Setting::soundFxVolume, {});
    displayLanguages();
    displayLook(*graphicSelect, &Setting::graphicQuality, "setting.graphic.",
                {SettingGraphicQuality::Low, SettingGraphicQuality::Good, SettingGraphicQuality::Best});
    displayLook(*resolutionSelect, &Setting::resolution, "setting.resolution.",
                {SettingResolution::Normal, SettingResolution::Wide});
    // A stored value outside these lists still shows in its row, but then no entry of the menu
    // matches it as the current one.
    displayPercent(*padOpacity, &Setting::padOpacity, {50, 25, 10, 5, 0});
    displayPercent(*vibrationIntensity, &Setting::vibrationIntensity, {100, 75, 50, 25, 0});
    displaySwitches();
    displayAccount();
    displayLinks();
    // A key sequence begun before the popup was closed doesn't count on.
    devQueue.clear();
}

void WduSettingPopup::OnSelect() { bgm->getInChildren<Button>()->select(); }

void WduSettingPopup::OnHide() {
    WduPopup::OnHide();
    settingService->Sync(true);
    world()->SetState(WorldState::Play, "Setting");
}

// --- Rows

void WduSettingPopup::display(WduSettingSelect& row, const std::string& value,
                              const std::vector<Choice>& choices, int current, OnChoice onChoice) {
    auto set = make<WduMenuDataSet>();
    for (const Choice& choice : choices) set->menus.push_back(WduMenuData::Build(choice.key, choice.text));
    set->current = current;
    set->onSelect = [onChoice = std::move(onChoice)](int key, Ref<WduMenuDataSet> set) {
        // The mark moves before the row's own callback runs, so the menu shows the new choice when
        // it is opened again without a new display().
        set->current = key;
        onChoice(key);
    };
    row.Display(value, set);
}

void WduSettingPopup::displayVolume(WduSettingSelect& row, float Setting::* volume,
                                    std::function<void(int)> onChoice) {
    std::vector<Choice> choices;
    // The keys are tenths of the volume, 0 to 10: key 7 reads 70% and is stored as 0.7.
    for (int i = 0; i <= 10; ++i) choices.push_back({i, str(i * 10, '%')});
    const float now = setting().*volume;
    // The row shows the exact percentage, the menu marks the nearest tenth: a stored 0.75 reads
    // 75% while key 8, 80%, is marked.
    display(row, str(int(now * 100), '%'), choices, WdUtil::RoundToEven(now * 10),
            [this, &row, volume, onChoice](int key) {
                row.SetValue(str(key * 10, '%'));
                setting().*volume = float(key) / 10;
                settingService->Sync(true);
                // Sound effects pass an empty function here; the music row uses it to start or
                // stop the music at once.
                if (onChoice) onChoice(key);
            });
}

void WduSettingPopup::playMusic(int volume) {
    // The music is that of the current area. If it names none, a volume above 0 leaves the player
    // of the music as it is.
    const std::string music = worldService->presenters->areaPresenter()->painter->GetBgm();
    if (volume == 0) {
        soundService->StopBGM();
    } else if (!music.empty()) {
        soundService->PlayBGM(music);
    }
}

void WduSettingPopup::displayPercent(WduSettingSelect& row, int Setting::* percent, std::vector<int> values) {
    std::vector<Choice> choices;
    for (int value : values) choices.push_back({value, str(value, '%')});
    display(row, str(setting().*percent, '%'), choices, setting().*percent, [this, &row, percent](int key) {
        setting().*percent = key;
        row.SetValue(str(key, '%'));
        settingService->Sync(true);
    });
}

void WduSettingPopup::displayLanguages() {
    auto label = [this](const std::string& code) { return sbService->Get("lang." + code); };
    const std::vector<std::string> languages(sbService->supportLangs.begin(), sbService->supportLangs.end());
    // A stored language that isn't supported is shown as "en"; showing it doesn't change the
    // setting.
    const std::string shown =
        sbService->supportLangs.contains(setting().language) ? setting().language : "en";
    std::vector<Choice> choices;
    int current = 0;
    for (int i = 0; i < int(languages.size()); ++i) {
        choices.push_back({i, label(languages[i])});
        // This is the key of the entry, not its place in the menu, so the sorting below doesn't
        // disturb it.
        if (languages[i] == shown) current = i;
    }
    // The order is that of the translated names. Keys stay indices into languages: the entry with
    // key 2 means languages[2] wherever it lands, which is why the callback needs its own copy of
    // that list.
    std::sort(choices.begin(), choices.end(),
              [](const Choice& a, const Choice& b) { return a.text < b.text; });
    display(*langSelect, label(shown), choices, current, [this, label, languages, shown](int key) {
        if (languages[key] == shown) return;
        setting().language = languages[key];
        langSelect->SetValue(label(setting().language));
        settingService->Sync(true);
        restart();
    });
}

void WduSettingPopup::displaySwitches() {
    shadowEffect->Display(setting().shadowEffect, [this](bool on) {
        setting().shadowEffect = on;
        settingService->Sync(true);
    });
    heroAura->Display(setting().heroAura, [this](bool on) {
        setting().heroAura = on;
        // Fired after the setting is written, so that listeners who read it find the new value.
        world()->eventBus->onHeroAuraUpdated.Fire();
        settingService->Sync(true);
    });
    // Shows what the renderer really does, which may differ from the stored setting.
    vsync->Display(Renderer::waitsForScreen(), [this](bool on) {
        Renderer::setWaitForScreen(on);
        setting().vsync = on;
        // Set for on and off alike, so an off that was chosen here differs from one that was never
        // touched.
        setting().vsyncChosen = true;
        settingService->Sync(true);
    });
    landscapeBox->setActive(ScreenUtil::IsTablet());
    landscape->Display(setting().landscape, [this](bool on) {
        setting().landscape = on;
        settingService->Sync(true);
        restart();
    });
}

// --- Account, ads, terms

void WduSettingPopup::displayAccount() {
    const std::string& id = accountService->account->oauthId;
    oauthId->text = id.empty() ? sbService->Get("setting.acocunt.none") : id;
    oauthArrow->setActive(!id.empty());
    // The button sits on the parent of the arrow. Without an id it is disabled, and
    // OnClickAccount() returns early on the same condition.
    oauthArrow->parent()->get<Button>()->setEnabled(!id.empty());  // nothing to choose there
}

void WduSettingPopup::displayLinks() {
    // One service with something to choose is enough to show the privacy button.
    const bool hasChoices = std::ranges::any_of(adsServices.get(), &WdIAdConsent::HasGDPROption);
    privacy->node().setActive(hasChoices);
    terms->node().setActive(!environmentService->env->site.empty());
    const Vec2 place = privacy->anchoredPosition();
    // The two buttons stand mirrored: with privacy at x = -150, terms goes to 150. Alone, it goes
    // to x = 0. Only terms is moved, so repeated displays give the same result.
    terms->setAnchoredPosition({hasChoices ? -place.x : 0, place.y});
}

void WduSettingPopup::OnClickAccount() {
    if (accountService->account->oauthId.empty()) return;
    worldService->presenters->popups()->OpenPopup(WduPopupType::Account);
    Hide();
}

void WduSettingPopup::OnClickGDPR() { App::mainUI->Run(showAdOptions()); }

Routine<> WduSettingPopup::showAdOptions() {
    bool shown = false;
    {
        // The destructor takes the waiting panel away however the block is left, also when the
        // coroutine is destroyed while it waits; by then App::mainUI may be gone. The block closes
        // before the alert, so the panel doesn't stay up with it.
        struct Waiting {
            Waiting() { App::mainUI->ShowWaitingPanel(); }
            ~Waiting() {
                if (App::mainUI) App::mainUI->HideWaitingPanel();
            }
        } const waiting;
        for (const Ref<WdIAdConsent>& ads : adsServices.get()) shown = co_await ads->ShowGDPROption();
    }
    if (!shown) App::mainUI->ShowAlertKey("gdpr.notrequired", AlertBoxType::Ok);
}

void WduSettingPopup::OnClickTerms(std::string url) { environmentService->OpenPage(url); }

void WduSettingPopup::OnClickDevKey(int key) {
    const std::string& sequence = environmentService->env->devKeys;
    devQueue += str(key);
    // Keeps the last keys only, so wrong ones before the sequence do no harm. If it were "312",
    // the keys 1, 3, 1, 2 would leave "312" and match.
    if (devQueue.size() > sequence.size()) devQueue.erase(0, devQueue.size() - sequence.size());
    // With an empty sequence the queue is cut to nothing and would be equal to it at every key.
    if (!sequence.empty() && devQueue == sequence)
        worldService->presenters->popups()->OpenPopup(WduPopupType::DevPassword);
}

void WduSettingPopup::fields(rec::Fields& v) {
    v("bgm", bgm)("soundFx", soundFx)("langSelect", langSelect)("graphicSelect", graphicSelect);
    v("resolutionSelect", resolutionSelect)("padOpacity", padOpacity)("vibrationIntensity",
                                                                      vibrationIntensity);
    v("heroAura", heroAura)("shadowEffect", shadowEffect)("vsync", vsync);
    v("landscape", landscape)("landscapeBox", landscapeBox);
    v("oauthId", oauthId)("oauthArrow", oauthArrow)("privacy", privacy)("terms", terms);
}
