#pragma once
#include "game/app/WduIPopups.hpp"
#include "game/base/Ease.hpp"
#include "game/views/WdUnitDcThing.hpp"

ENUM(WdUnitDcSelectReward, None, Potion1, Potion2, SkillPoint)

/// Says over the thing, while it is marked, what it is or where it leads. The words stand at its own place.
class WdUnitDcSign : public WdUnitDcThing {
  public:
    std::string text;  // a key; none: the thing's name

    void OnBoot() override;
    void OnReturn() override;
    void fields(rec::Fields& v) override;

  private:
    void OnHeroTarget(Ref<WdUnit> from, Ref<WdUnit> to);
};

/// One of several things of which the hero gets one: the others vanish.
class WdUnitDcSelect : public WdUnitDcThing {
  public:
    WdUnitDcSelectReward reward{};

    void OnBoot() override;
    void OnTouch(WdHero& hero) override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    /// Only whose feet are on it takes it: the body reaches far over the ground behind him.
    bool isUnder(const WdHero& hero) const;
    void Take();
    void OnObjectDead(Ref<WdObject> obj);
    void AddPotion(int code);
    void AddSkillPoint();
    void PlayEffect();
};

/// A lever that opens a land of the village, once.
class WdUnitDcSwitch : public WdUnitDcThing {
  public:
    Ref<Animator> animator;  // "On", "Off"

    void OnBoot() override;
    void OnReturn() override;
    void OnTouch(WdHero& hero) override;
    WdUnitUse use() const override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> OnDone();
    void hold(bool on);
    bool holding = false;  // the player's hands are off the hero
};

/// Says something when it is touched.
class WdUnitDcTalk : public WdUnitDcThing {
  public:
    std::string messageKey;
    void OnTouch(WdHero& hero) override;
    WdUnitUse use() const override { return WdUnitUse::Remark; }
    void fields(rec::Fields& v) override;
};

/// Plays a piece of a story when the hero comes.
class WdUnitDcPlayScript : public WdUnitDcThing {
  public:
    std::string profile;  // path of the script
    void OnTouch(WdHero& hero) override;
    void fields(rec::Fields& v) override;
};

/// Opens a popup with its unit's key.
class WdUnitDcPopup : public WdUnitDcThing {
  public:
    WduPopupType popup{};
    void OnTouch(WdHero& hero) override;
    void fields(rec::Fields& v) override;
};

/// Where runs begin.
class WdUnitDcNewBoard : public WdUnitDcThing {
  public:
    void OnTouch(WdHero& hero) override;

  private:
    Routine<> OpenPopup(Ref<WdHero> hero);
};

/// A lamp that teaches how runs end, once the hero has lit it.
class WdUnitDcTutorialLight : public WdUnitDcThing {
  public:
    Ref<SceneNode> light;  // or none
    void OnTouch(WdHero& hero) override;
    WdUnitUse use() const override;
    void fields(rec::Fields& v) override;
};

/// A picture that moves on without end, also while the world is paused.
class WdUnitDcScroll : public WdUnitDcThing {
  public:
    Ref<SpriteRenderer> background;
    Vec2 velocity;  // in parts of the picture each second

    void onFrame() override;
    void fields(rec::Fields& v) override;
};

/// Moves along a path in step with the clock of the world.
class WdUnitDcDisk : public WdUnitDcThing {
  public:
    std::vector<Vec2> keyPoints;
    EaseType easeType = EaseType::easeInOutQuad;
    float duration = 1;  // seconds from point to point
    bool loop = true;    // back the same way; else it starts again
    Ref<SceneNode> moving;

    void OnBoot() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    std::vector<Vec2> points;
    std::optional<float> offset;  // of the clock; none: it rests
};

/// Makes a core half transparent.
class WdUnitDcAlpha : public WdUnitCoreDecorator {
  public:
    float opacity = 0.5f;
    Color OnSetColor(Color color) override { return color.withAlpha(opacity); }
    void fields(rec::Fields& v) override;
};
