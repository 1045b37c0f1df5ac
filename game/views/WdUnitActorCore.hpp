#pragma once
// The picture of a unit, one template for each code: sprites, animations, hit shape, radar, anchors,
// behaviour. A view carries it; see WdUnitActor.
//
// Nodes below the core that are found by their names: Core (what moves when it jumps), Body, AnchorBalloon,
// Spawn, MeleeFx, Gate, Front, Projectile, Projectile1 … Projectile8.
#include "engine/animation/Clip.hpp"
#include "game/views/WdColliderTag.hpp"
#include "game/views/WdEffectType.hpp"
#include "game/views/WdUnitCoreDecorator.hpp"
#include "game/views/WdUnitRadar.hpp"

class Animator;
class Collider;
class LightBlocker;
class NavObstacle;
class Silhouette;
class SoundService;
class SpriteRenderer;
class WorldService;

ENUM(WdUnitMoveMode, Normal, Settled, Rooted)

struct WdUnitAnimInfo {
    WdUnitState state{};
    float animLen = 0, playTime = 0;  // seconds
    bool isDone = false;
    float normalizedTime() const { return playTime / animLen; }
};

/// Beside the animator: hands on what its clips raise.
class WdUnitActorCoreAnimator : public Component {
  public:
    EventBusTopic<std::string> onAnimEvent, onMeleeFx, onMiningFx, onSoundFx;
    Ref<WdUnit> unit;

    void Boot(WdUnit& unit) { this->unit = &unit; }
    Animator& animator() const;
    void OnAnimEvent(std::string key) { onAnimEvent.Fire(key); }
    void OnMeleeFx(std::string key) { onMeleeFx.Fire(key); }
    void OnMiningFx(std::string key) { onMiningFx.Fire(key); }
    void OnSoundFx(std::string key) { onSoundFx.Fire(key); }
};

class WdUnitActorCore : public WdColliderTag, public WdIUnitActorCore {
    AutoWired<SoundService> soundService;
    AutoWired<WorldService> worldService;

  public:
    // Authored
    int code = 0;
    std::vector<int> codes;  // of a template for several units
    /// Thing of the art kit, as "enemy/105": gives clips, anchors and hit shape as far as nothing else does.
    std::string art;
    Ref<ClipSet> overrideController;        // the unit's clips, named like its states
    std::vector<Ref<ClipSet>> controllers;  // other sets that it changes to
    Vec2 targetAnchor, targetSize{1, 1};    // of the marker around a chosen unit
    WdUnitMoveMode moveMode{};
    WdEffectType deadEffect{};
    std::string deadSound;                        // under "Death/"
    std::vector<Ref<SpriteRenderer>> allSprites;  // joined by all on and below the core

    // Found at creation; a missing anchor is the core itself
    Ref<SceneNode> bodyAnchor, spawnAnchor, meleeFxAnchor, mainBody, frontAnchor, gateNode, balloonNode;
    std::vector<Ref<SceneNode>> projAnchors;
    std::vector<Ref<WdUnitCoreDecorator>> decorators;
    Ref<WdUnitRadar> unitRadar;
    Ref<Collider> coll2D;
    Ref<Silhouette> silhouette;  // of who is looked for behind things; or none
    Ref<WdUnitActorCoreAnimator> animator;

    Ref<WdUnit> unit;
    WdUnitAnimInfo animInfo;
    WdUnitState currentAnim{};
    EventBusTopic<std::string> onAnimEvent;
    EventBusTopic<WdUnitAnimInfo> onAnimStart, onAnimDone;

    void Boot(WdUnit& unit);
    void ReadyAnimator();
    /// Without a unit the collider follows `on`, as in a preview.
    void ReadyComponents(bool on);
    void OnDead();
    void OnBack();
    void TurnCollider(bool on) override;
    void OnTouch(WdHero& hero);
    void OnWorkStart(WdBuildingWork& work);
    void OnWorkDone(WdBuildingWork& work);

    // Animation
    void SetAnimation(WdUnitState state, float normalizedTimeOffset) override;
    std::string GetAnim(WdUnitState state) const;
    /// Another clip for a state, until the next boot.
    void SetAnimOverride(WdUnitState state, const std::string& anim);
    float GetAnimLen(WdUnitState state) const override;
    bool HasOverrideAnim(WdUnitState state) const;
    void SetOverrideController(int index) override;
    Routine<> WaitForAnimDone(WdUnitState state, float rate) override;
    void SetAnimSpeed(float speed);
    float GetAnimSpeed() const;

    // Looks
    void SetColor(Color color);
    void SetTint(Color color);
    /// The tint to which the core returns.
    void SetBaseTint(Color color);
    /// White for a moment, as of who is hit. A hail of hits flashes no faster than lets the unit be seen.
    void Flash();
    void SetOutLineColor(Color color);
    void SetSide(WdUnitFaceSide side);
    void SetSortingOrder(int order);
    /// Three bounces, as of something dropped.
    void PlayPop(float duration);

    // Anchors, in the world
    std::optional<Vec3> balloonAnchor() const override;
    std::optional<Vec3> gateAnchor() const override;
    Vec2 projAnchor(int index) const override;
    SceneNode& prjAnchor() const { return *projAnchors.front(); }
    Ref<WdIUnitRadar> radar() const override { return unitRadar; }
    WdUnitUse use() const override;
    SpriteRenderer* spriteRenderer() const;
    Handle<> Run(Routine<> routine) override { return run(std::move(routine)); }

    // What clips call
    void OnAnimEvent(std::string key) { onAnimEvent.Fire(key); }
    void OnSoundFx(std::string key);
    void OnMeleeFx(std::string key);   // name of an effect
    void OnMiningFx(std::string key);  // the same, at what the hero digs

    void OnGoingIntoPool() override;
    void onCreate() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    void findAnchors();
    Routine<> pop(float duration);
    Routine<> flash();

    std::map<WdUnitState, std::string> animOverride;
    std::vector<Ref<LightBlocker>> litColliders;
    std::vector<Ref<NavObstacle>> navMeshObstacles;
    Ref<SpriteRenderer> shadow;  // on the ground: neither coloured nor tinted
    Color shadowColor;
    Color baseTint{0, 0, 0, 1};
    Handle<> popRoutine, flashRoutine;
};
