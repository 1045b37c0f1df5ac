#pragma once
#include "game/app/GoPooler.hpp"
#include "game/app/SceneNodeExtensions.hpp"
#include "game/app/TweenExtensions.hpp"

/// A speck that flies into the core or out of it.
class WdbCoreDust : public GoItem {
  public:
    void Play(bool reverse) { run(fly(reverse)); }

  private:
    Routine<> fly(bool reverse);
};

/// A dark core lights up, sucks in dust, flickers ever brighter and bursts.
class WdbCoreExp : public Component {
  public:
    AutoWired<GoPooler> goPooler;
    Ref<SpriteRenderer> background, core;
    Ref<WdbCoreDust> dustMold;
    Ref<Animator> animator;

    Routine<> Play();
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> PlayParticles(float delay, float interval, int count, bool reverse);
    void shine(float brightness);
};

/// The birth of the world. Its scene runs alone, without the intro.
class WdBigBangPresenter : public Component {
  public:
    Ref<WdbCoreExp> coreExp;
    void onCreate() override { run(start()); }
    void fields(rec::Fields& v) override { v("coreExp", coreExp); }

  private:
    Routine<> start();
};
