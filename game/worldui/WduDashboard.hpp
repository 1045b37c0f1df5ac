#pragma once
#include "game/app/WduIPopups.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/WdAreaKey.hpp"

class EnvironmentService;
class SettingService;
class StringBundleService;
class WdUnit;
class WduCoinBox;
class WduDevMenu;
class WduMinimap;
class WduNavDungeon;
class WduNavVillage;
class WduPotionBox;
class WduTimeBox;
class World;
class WorldService;

/// Sends the account to the server and brings it back. Signs in where that is needed, asks and tells by
/// itself.
class WduIAuthPresenter {
  public:
    virtual ~WduIAuthPresenter() = default;
    virtual Routine<> Backup() = 0;
    virtual Routine<> Import() = 0;
    /// True when the server forgot the account.
    virtual Routine<bool> Delete() = 0;
};

/// The HUD. Who needs a clear screen hides it under a key of his own and shows it again with the same key: it
/// is seen while nobody holds a key.
class WduDashboard : public Component {
  public:
    AutoWired<WorldService> worldService;
    AutoWired<StringBundleService> sbService;
    AutoWired<SettingService> settingService;
    AutoWired<EnvironmentService> environmentService;
    Ref<WduTimeBox> _timeBox;
    Ref<WduMinimap> _minimap;
    Ref<WduNavDungeon> _dungeonNav;
    Ref<WduNavVillage> _villageNav;
    Ref<WduPotionBox> _potionBox;
    Ref<WduCoinBox> _coinBox;
    Ref<WduIAuthPresenter> _authPresenter;
    Ref<WduDevMenu> _devMenu;
    /// A backup or an import is on its way.
    bool doingDataThings = false;

    void Boot(World& world);
    void Refresh();
    /// `easing`: seconds of real time; 0: at once.
    void Hide(const std::string& key, float easing);
    void Show(const std::string& key, float easing);

    /// The system menu. The world waits for it.
    void OnClickMenu();
    void OnClickSetting();
    void OnClickAbout();
    void OnClickDev();
    void OnClickExit();
    void OnClickBackup();
    void OnClickImport();
    void OnClickTitle();

    void onFrame() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> OpenPopup(WduPopupType popup, PopupParam param = {}, std::function<void()> onDone = {});
    void OnSelectMenu(int menu);
    Routine<> exitDungeon();
    Routine<> doData(Routine<> (WduIAuthPresenter::*flow)());
    void fade(float to, float easing);

    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { Refresh(); }
    void OnHeroDead() { Hide("HeroBack", 0.5f); }
    /// Who walks home alive never lost it.
    void OnHeroBack() {
        if (std::ranges::count(hideStack, "HeroBack")) Show("HeroBack", 0.5f);
    }
    void OnButtonMenu(bool canMove);
    void OnButtonY(bool canMove);

    Ref<World> world;
    Ref<CanvasGroup> cg;
    Handle<> cgRoutine;
    std::vector<std::string> hideStack;
};

/// Hides the HUD for as long as it lives.
class HudHider {
  public:
    HudHider(Ref<WduDashboard> hud, std::string key, float easing) : HudHider(hud, key, easing, easing) {}
    HudHider(Ref<WduDashboard> hud, std::string key, float hideEasing, float showEasing)
        : hud(hud), key(std::move(key)), easing(showEasing) {
        if (hud) hud->Hide(this->key, hideEasing);
    }
    HudHider(const HudHider&) = delete;
    ~HudHider() {
        if (hud) hud->Show(key, easing);
    }

  private:
    Ref<WduDashboard> hud;
    std::string key;
    float easing;
};
