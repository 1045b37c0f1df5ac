#pragma once
#include "game/app/GoPooler.hpp"
#include "game/base/Ease.hpp"
#include "game/presentation/WdCamMask.hpp"
#include "game/presentation/WdCamera.hpp"

class SoundService;
class WdHero;
class WorldService;

/// A circle of light that closes in on the hero.
class WdCamEvoCircle : public GoItem {
  public:
    Ref<SpriteRenderer> rd;
    std::vector<Ref<Sprite>> circles;

    void Display(Vec3 from, Vec3 to, float duration);
    void fields(rec::Fields& v) override;

  private:
    Routine<> AutoChangeSprite(float duration);
};

/// A hero's weapon is complete: the world goes dark, light gathers in the hero. Places below this node are
/// those of the world.
class WdCamEvo : public Component {
    AutoWired<GoPooler> goPooler;
    AutoWired<SoundService> soundService;
    AutoWired<WorldService> worldService;

  public:
    Ref<WdCamEvoCircle> mold;
    Ref<WdCamMask> mask;
    bool isPlaying = false;

    void Play(Ref<WdHero> hero, std::function<void()> onDone);
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> PlayRoutine(Ref<WdHero> hero, float duration, std::function<void()> onDone);
    static Routine<> EaseTint(Ref<WdHero> hero, EaseType easeType, Color from, Color to, float duration);
    void addCircle(WdHero& hero);
    void showHud(bool on) const;
};
