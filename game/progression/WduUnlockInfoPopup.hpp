/*
 * Declares the popup for a node of the unlock tree together with its parts: the box of required
 * nodes and the effect of learning. The popup owns the state, hands its rule to the box on each
 * Refresh and starts the effect while learning. Items and circles are pooled, so their Display has
 * to set whatever an earlier use left changed.
 */
#pragma once
#include "engine/ui/Button.hpp"
#include "engine/ui/Text.hpp"
#include "game/app/TextOutFitter.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/world/RuleStoryRows.hpp"
#include "game/worldui/WduList.hpp"
#include "game/worldui/WduPopup.hpp"

class RuleService;
class SoundService;
class StringBundleService;
class TextLocale;
class WdPlayerService;
class WdSpritePooler;

/// A node that must be learned first; red while it isn't.
class WduUnlockRequiredItem : public GoItem {
  public:
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<WdPlayerService> playerService;
    Ref<Image> icon, background;
    void Display(int no);
    // Keeps the color from before the first Display, which may paint the background red.
    void onCreate() override { baseBackColor = background->color; }
    void fields(rec::Fields& v) override;

  private:
    // The background of a learned node, restored by Display.
    Color baseBackColor;
};

// The nodes that must be learned first, a row for each, under a heading. Display also switches the
// whole box on or off, and the popup takes its height from that.
class WduUnlockRequired : public WduObjRows<WduUnlockRequiredItem> {
  public:
    AutoWired<WdPlayerService> playerService;
    Ref<TextLocale> heading;
    void Display(const RuleUnlock& rule);
    void fields(rec::Fields& v) override;
};

/// Flies to the middle and changes on its way.
class WduUnlockEffectCircle : public GoItem {
  public:
    Ref<Image> image;
    // Shown in order from the first, so they should be sorted as the circle is meant to change.
    std::vector<Ref<Sprite>> circles;
    void Display(Vec2 from, float duration);
    void fields(rec::Fields& v) override;

  private:
    Routine<> AutoChangeSprite(float duration);
    Routine<> fly(float duration);
};

/// Gathers until something is understood. Goes on whatever becomes of the popup.
class WduUnlockEffect : public Component {
  public:
    AutoWired<GoPooler> goPooler;
    // The pattern that the pool makes the circles from.
    Ref<WduUnlockEffectCircle> mold;
    Ref<Image> rect;
    void Play();
    // The canvas is enabled just for the time of an effect.
    void onCreate() override { get<Canvas>()->setEnabled(false); }
    void fields(rec::Fields& v) override;

  private:
    Routine<> PlayRoutine(float duration);
};

/// A node of the tree of trades: what it teaches and needs. Takes its Ref<RuleUnlock>.
class WduUnlockInfoPopup : public WduPopup {
  public:
    AutoWired<StringBundleService> sbService;
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<WdPlayerService> playerService;
    AutoWired<SoundService> soundService;
    Ref<TextOutFitterLimit> title;
    Ref<Text> typeText, desc;
    Ref<Image> icon;
    Ref<Button> btnOpen, btnClose;
    Ref<WduUnlockEffect> unlockEffect;
    Ref<WduUnlockRequired> requiredBox;
    // Set by OnDisplay; Refresh and learn() rely on it not being null.
    Ref<RuleUnlock> rule;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void Refresh() override;
    void OnSelect() override;
    // Gives false while a node is being learned, so no way of closing that goes through here can
    // interrupt it.
    bool Hide() override { return !doingOpen && WduPopup::Hide(); }
    void OnClickOpen();
    float QueryBlackPanelAlpha() const override { return 0.9f; }
    int GetKey() const override { return int(WduPopupType::UnlockInfo); }
    void fields(rec::Fields& v) override;

  private:
    // Whether the required nodes are learned, not whether this node is.
    bool IsUnlocked() const;
    Routine<> learn();
    // True from the start of learn() until the node is paid for.
    bool doingOpen = false;
};
