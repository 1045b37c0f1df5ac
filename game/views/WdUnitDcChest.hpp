#pragma once
#include "game/app/WduIPopups.hpp"
#include "game/views/WdUnitDcThing.hpp"

/// Boxes that look open or closed, and what is in them.
class WdUnitDcBox : public WdUnitDcThing {
  public:
    Ref<Animator> animator;  // "Idle", "Unlock"
    Ref<SceneNode> light;    // shown while it can be opened; or none
    Ref<Collider> collider;  // the same

    void OnBoot() override { Refresh(); }
    /// Nobody opens it twice.
    WdUnitUse use() const override { return canOpen() && !isOpening ? WdUnitUse::Work : WdUnitUse::None; }
    void fields(rec::Fields& v) override;

  protected:
    void Refresh();
    bool IsOpened() const;
    virtual bool canOpen() const { return !IsOpened(); }
    /// Clip of a box that stands there.
    virtual std::string look() const { return canOpen() ? "Idle" : "Unlock"; }
    /// Plays the clip of its opening and gives everything away. `key`: the material it takes, 0: none.
    Routine<> open(Ref<WdHero> hero, std::string clip, int key);

    bool isOpening = false;
};

/// Gives what is in it, once. Some want a key, which turns in villages only.
class WdUnitDcChest : public WdUnitDcBox {
  public:
    void OnTouch(WdHero& hero) override;

  private:
    Routine<> OnDone(Ref<WdHero> hero);
};

/// The materials of the village.
class WdUnitDcMatChest : public WdUnitDcBox {
  public:
    void OnTouch(WdHero& hero) override;

  private:
    Routine<> ShowPopup();
};

/// Opened by the popup that it opens.
class WdUnitDcAdsChest : public WdUnitDcBox {
  public:
    WduPopupType popup{};

    void OnTouch(WdHero& hero) override;
    using WdUnitDcBox::IsOpened;
    void Open();
    void fields(rec::Fields& v) override;
};

/// A thing of many looks: one was chosen when the area was built.
class WdUnitDcPack : public WdUnitDcThing {
  public:
    Ref<SpriteRenderer> target;
    std::vector<Ref<Sprite>> sprites;

    void OnBoot() override;
    void fields(rec::Fields& v) override;
};

/// Shows one of the children of its node by chance, another one in each life.
class WdUnitDcRandomCore : public WdUnitDcThing {
  public:
    void OnBoot() override { Refresh(); }
    void OnReturn() override { ready = false; }
    void onCreate() override { Refresh(); }

  private:
    void Refresh();
    bool ready = false;
};
