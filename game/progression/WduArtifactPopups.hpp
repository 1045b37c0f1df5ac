#pragma once
#include "engine/ui/Text.hpp"
#include "game/app/TextOutFitter.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/worldui/WduCommonStatBox.hpp"
#include "game/worldui/WduList.hpp"
#include "game/worldui/WduPopup.hpp"

class Button;
class RuleService;
class StringBundleService;
class WdArtifactService;
class WdPlayerService;
class WdSpritePooler;
enum class WdArtifactCategory : int;

/// An artifact in its place.
class WduArtifactItem : public GoItem {
  public:
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<RuleService> ruleService;
    AutoWired<WorldService> worldService;
    Ref<Image> background, icon;
    Ref<SceneNode> lockIcon;  // or none
    int code = 0;             // 0: an empty place

    void Display(int code, bool unlocked, std::function<void(int code)> onClick);
    void OnClickItem();
    void fields(rec::Fields& v) override;

  private:
    std::function<void(int code)> onClick;
};

/// Artifacts side by side.
class WduArtifactBox : public WduObjRows<WduArtifactItem> {
  public:
    AutoWired<WdArtifactService> artifactService;
    AutoWired<RuleService> ruleService;
    AutoWired<WorldService> worldService;

    virtual void Display() = 0;
    /// Of the place that has the focus.
    std::optional<size_t> GetIndex(const SceneNode* focused) const;

  protected:
    /// Those that are owned and put up, or not, by code.
    std::vector<int> owned(bool equipped) const;
    void place(const std::vector<int>& codes, size_t size, size_t unlocked);
};

/// What is put up of one category.
class WduArtifactEquipBox : public WduArtifactBox {
  public:
    WdArtifactCategory category{};
    void Display() override;
    void fields(rec::Fields& v) override;
};

/// What isn't put up.
class WduArtifactInventory : public WduArtifactBox {
  public:
    void Display() override;
};

class WduArtifactPopup : public WduPopup {
  public:
    AutoWired<WdArtifactService> artifactService;
    AutoWired<StringBundleService> sbService;
    AutoWired<RuleService> ruleService;
    std::vector<Ref<WduArtifactEquipBox>> equipBoxes;
    Ref<WduArtifactInventory> inventory;
    Ref<TextOutFitterLimit> titleText;

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void Refresh() override;
    void OnSelect() override;
    void OnBack() override;
    void OnTop() override;
    int GetKey() const override { return int(WduPopupType::Artifact); }
    void fields(rec::Fields& v) override;

  private:
    void listen(bool on);
    void OnArtifact(int) { Refresh(); }
    std::vector<Ref<WduArtifactBox>> boxes() const;
    Ref<WduArtifactBox> lastBox;  // had the focus when another popup covered this one
    size_t lastIndex = 0;
};

/// What an artifact does. Takes its code. It is put up and taken down only where the others can be seen.
class WduArtifactStatPopup : public WduPopup {
  public:
    AutoWired<WdPlayerService> playerService;
    AutoWired<WdArtifactService> artifactService;
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sb;
    Ref<TextOutFitterLimit> title;
    Ref<WduArtifactItem> item;
    Ref<WduCommonStatBox> statBox;
    Ref<Button> btnEquip, btnDetach;
    Ref<SceneNode> footerButtons, footerMessage;
    int code = 0;
    WduCommonStatPresenter presenter;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void OnSelect() override;
    void OnClickEquip();
    void OnClickDetach();
    int GetKey() const override { return int(WduPopupType::ArtifactStat); }
    void fields(rec::Fields& v) override;

  private:
    bool equipped() const;
};
