#pragma once
// What the player may answer or choose in a story.
#include "engine/ui/Text.hpp"
#include "game/app/PopupBase.hpp"
#include "game/app/WduIPopups.hpp"

class SoundService;
class WduInteractiveMenuItem;
class WorldService;

class WduInteractiveMenu : public PopupBase {
    AutoWired<GoPooler> goPooler;
    AutoWired<SoundService> soundService;
    AutoWired<WorldService> worldService;

  public:
    struct Menu {
        int no = 0;  // told when it is chosen
        std::string text;
        bool visited = false, disabled = false;  // looks only
    };
    /// The popup's parameter.
    struct MenuSet {
        std::vector<Menu> menus;
        std::function<void(int no)> onClick;
        size_t focus = 0;  // where the pad begins
    };

    Ref<WduInteractiveMenuItem> mold;
    /// The last choice of all; what was closed without one doesn't count.
    int lastMenuNo = 0;
    bool isOpen = false;
    MenuSet menuSet;
    std::vector<Ref<WduInteractiveMenuItem>> items;

    int GetKey() const override { return int(WduPopupType::InteractiveMenu); }
    void OnDisplay(const PopupParam& param) override;
    /// Chosen or not: the menu is free again.
    void OnHide() override;
    void OnSelect() override;
    Ref<PopupPanelEaser> GetPopupEaser() override;
    void OnClickItem(int no);
    /// Only a choice closes it: the back key goes to the last entry, which takes leave.
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    void RefreshUI();
    std::optional<int> chosen;
};

class WduInteractiveMenuItem : public GoItem {
  public:
    Ref<Image> _background;
    Ref<Text> _menuText;
    Color _visitedColor, _disableColor;

    void Display(const WduInteractiveMenu::Menu& menu, int total, int index,
                 std::function<void(int)> onClick);
    void Hide();
    void OnClickItem();
    void fields(rec::Fields& v) override;

  private:
    static constexpr float kMargin = 10, kBottomMargin = 20;
    void move(float delay, Vec2 to, bool hide);
    Routine<> MoveTo(float delay, float duration, Vec2 to, bool hide);

    int no = 0;
    double shownAt = 0;  // real time
    std::function<void(int)> onClick;
    Handle<> moveRoutine;
};
