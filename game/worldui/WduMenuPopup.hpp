#pragma once
// A list of rows of which the player picks one:
//
//     auto set = make<WduMenuDataSet>();
//     set->menus = {WduMenuData::Build(1, "Tea"), WduMenuData::Build(2, "Toast")};
//     set->onSelect = [](int key, Ref<WduMenuDataSet>) { … };
//     popups->OpenPopup(WduPopupType::Menu, set);
#include "engine/ui/ScrollView.hpp"
#include "engine/ui/Text.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/worldui/WduPopup.hpp"

class SoundService;

struct WduMenuData {
    int key = 0;
    std::string text;
    Color bgColor, textColor;

    static WduMenuData Build(int key, std::string text) { return {key, std::move(text)}; }
};

struct WduMenuDataSet : Object {
    std::vector<WduMenuData> menus;
    int current = 0;  // has the focus first
    std::function<void(int key, Ref<WduMenuDataSet> set)> onSelect;
};

class WduMenuItem : public GoItem {
  public:
    Ref<Image> background;
    Ref<Text> text;
    Ref<UiRect> rt;
    Ref<Button> button;
    int key = 0;
    std::function<void(int key)> onClick;

    void Display(const WduMenuData& data, std::function<void(int key)> onClick);
    void OnClickItem();
    void SetPos(Vec2 position) { rt->setAnchoredPosition(position); }
    void Select();
    void onCreate() override;
    void fields(rec::Fields& v) override;
};

class WduMenuPopup : public WduPopup {
  public:
    AutoWired<GoPooler> goPooler;
    AutoWired<SoundService> soundService;
    Ref<WduMenuItem> mold;
    Ref<UiRect> content;
    Ref<ScrollView> scrollRect;

    /// A Ref<WduMenuDataSet>.
    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void Refresh() override;
    void OnSelect() override;
    void OnNavigate(Ref<UiRect> item) override;
    int GetKey() const override { return int(WduPopupType::Menu); }
    void fields(rec::Fields& v) override;

  private:
    void OnClickItem(int key);
    Ref<WduMenuDataSet> menuSet;
    std::vector<Ref<WduMenuItem>> items;
    Ref<WduMenuItem> target;
};
