#pragma once
// A list of rows of which the player picks one:
//
//     auto set = make<WduMenuDataSet>();
//     set->menus = {WduMenuData::Build(1, "Tea"), WduMenuData::Build(2, "Toast")};
//     set->onSelect = [](int key, Ref<WduMenuDataSet>) { … };
//     popups->OpenPopup(WduPopupType::Menu, set);
#include "engine/ui/Text.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/worldui/WduList.hpp"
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
    int key = 0;
    std::function<void(int key)> onClick;

    void Display(const WduMenuData& data, std::function<void(int key)> onClick);
    void OnClickItem();
    void fields(rec::Fields& v) override;
};

class WduMenuList : public WduObjRows<WduMenuItem> {};

class WduMenuPopup : public WduPopup {
  public:
    AutoWired<SoundService> soundService;
    Ref<WduMenuList> list;

    /// A Ref<WduMenuDataSet>.
    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void Refresh() override;
    void OnSelect() override;
    int GetKey() const override { return int(WduPopupType::Menu); }
    void fields(rec::Fields& v) override;

  private:
    void OnClickItem(int key);
    Ref<WduMenuDataSet> menuSet;
    size_t current = 0;  // which row has the focus first
};
