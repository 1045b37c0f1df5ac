#pragma once
#include "game/app/GoPooler.hpp"
#include "game/base/Ease.hpp"
#include "game/views/WdEffectType.hpp"
#include "game/world/WdUnitAction.hpp"

class Animator;
class SoundService;

ENUM(WdPixelAnimState, Birth, Play, Death, Play1, Play2, Play3, Play4)

/// Something that shows for a moment: sparks, dust, explosions. From WdEffectFactory.
class WdPxEffect : public GoItem {
  public:
    WdEffectType effectType{};

    /// Its template: the file Effects/<name>, or that of its family ("BombExp" of "BombExp2"), or a path.
    /// What only has a picture, fx/<name>, needs none.
    static Ref<WdPxEffect> byName(std::string_view name);

    virtual void Play() {}
    /// Drawn facing right; mirrored for every other side.
    void SetSide(WdUnitFaceSide side);
    /// In degrees, against the clock.
    void SetRotation(float degrees);
    void onEnable() override;
    void fields(rec::Fields& v) override;

  protected:
    /// Effects below this one that are played with it.
    void findSubEffects();
    void playSubEffects();
    bool isSub() const { return effectType == WdEffectType::Sub; }
    AutoWired<GoPooler> goPooler;
    std::vector<Ref<WdPxEffect>> subEffects;
};

/// Plays a clip and is gone.
class WdPxEffectAnimator : public WdPxEffect {
    AutoWired<SoundService> soundService;

  public:
    Ref<Animator> animator;  // none: the one beside it
    WdPixelAnimState playState = WdPixelAnimState::Play;
    std::string sound;  // that it plays with

    void Play() override;
    /// Follows a node from now on.
    void SetTraceTarget(Ref<SceneNode> target) { traceTarget = target; }
    float GetAnimLen(WdPixelAnimState state) const;
    void OnSoundFx(std::string fx);

    void OnGoingIntoPool() override;
    void onCreate() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    Ref<SceneNode> traceTarget;
};

/// Glides from one place to another and is gone.
class WdPxEffectMove : public WdPxEffect {
  public:
    Vec2 from, to;
    float duration = 1;
    EaseType easeType{};

    void Play() override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> glide();
};
