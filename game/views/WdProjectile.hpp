#pragma once
// Shots of all sides. Each is a copy of a template that carries one kind of projectile (game/combat) and,
// beside it, any number of decorators that shape its flight, its looks and its end.
#include <set>

#include "engine/animation/Clip.hpp"
#include "engine/motion/Collider.hpp"
#include "game/app/GoPooler.hpp"
#include "game/world/WdAttack.hpp"
#include "game/world/WdUnit.hpp"

class SoundService;
class WdProjectile;
class WdPxEffect;
class WorldService;
enum class WdEffectType : int;

/// Something that goes along with a projectile.
class WdPtDcDecorator : public Component {
  public:
    /// It was fired.
    virtual void Boot(WdProjectile& projectile) {}
    virtual void OnHit(bool isDead) {}
    /// It died, stopped by a unit or by none.
    virtual void OnDead(Ref<WdUnit> unit) {}
};

/// What projectiles, their decorators and attacks show in the world around them.
class WdShotScene {
  public:
    /// Under which the views of that kind of unit stand; at the origin, so that places in it are places of
    /// the world.
    static SceneNode& GetBucketFor(WdUnitType type);
    /// Its routines go on when a projectile goes back to the pool.
    static Component& container();
    static void PlayShake(WdCamShake shake);
    /// Among the enemies, ready to be turned and played. None for the kind None or one without template.
    static Ref<WdPxEffect> GetEffect(WdEffectType type, Vec2 place);
    /// A pooled copy that plays at a place under `parent`. None answers none.
    static Ref<WdPxEffect> PlayEffect(const Ref<WdPxEffect>& mold, SceneNode* parent, Vec2 place);
    /// The middle of the unit's body: its node, and where that is.
    static SceneNode* bodyNodeOf(WdUnit& unit);
    static Vec2 bodyOf(WdUnit& unit);
};

class WdProjectile : public GoItem, public TriggerHandler {
  protected:
    AutoWired<GoPooler> goPooler;
    AutoWired<SoundService> soundService;
    AutoWired<WorldService> worldService;

  public:
    // Authored
    int _code = 0;           // by which an agency knows it
    std::vector<int> codes;  // further ones that it serves
    Ref<ClipSet> art;        // what the animator in it plays, such as "shot/arrow"
    float _life = 3;
    Ref<SceneNode> _core;  // the visible body
    WdUnitType _target{};  // the one kind of unit that it hits
    std::string _fireSound, _hitSound, _deathSound;

    Vec2 from, to, direction{0, 1};
    Ref<WdUnit> owner;
    Ref<WdAttack> attack;
    Ref<WdAttackCalculator> calculator;
    std::vector<Ref<WdPtDcDecorator>> decorators;  // those beside it
    std::set<WdUnitKey> whiteList;                 // units that it doesn't hit

    int code() const { return _code; }
    const std::string& fireSound() const { return _fireSound; }
    const std::string& hitSound() const { return _hitSound; }
    const std::string& deathSound() const { return _deathSound; }
    virtual float life() const { return _life; }
    virtual float speed() const { return 0; }
    /// Once for each copy that was taken. The attack stays as it is.
    virtual void Fire(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to);
    /// Whoever presses against its owner stands nearer than where it began.
    virtual void HitBeforeMuzzle() {}
    virtual void OnAnimEvent(std::string key) {}
    /// Its body came down before the end.
    virtual void OnHitGround() {}

    void AddWhiteList(WdUnitKey key) { whiteList.insert(key); }
    bool IsInWhiteList(WdUnitKey key) const { return whiteList.contains(key); }

    void onCreate() override { Ready(); }
    void onTriggerEnter(Collider& other) final;
    void fields(rec::Fields& v) override;

    /// Length 1, or zero where there is no direction.
    static Vec2 Normalized(Vec2 v) { return v.length() > 0.00001f ? v.normalized() : Vec2{}; }
    static bool IsWall(const Collider& collider);
    /// The living unit of the right kind on a node, or none.
    Ref<WdUnit> GetHitUnit(SceneNode& node) const;
    Ref<WdUnit> ValidateTarget(Ref<WdUnit> unit) const;

  protected:
    // What it touches
    virtual void OnTouchWall() {}
    virtual void OnTouchUnit(WdUnit& unit) {}

    void Ready();
    void BootDecorators(WdProjectile& prj);
    void HitDecorators(bool isDead);
    void DeadDecorators(Ref<WdUnit> unit);

    /// Stores what a shot is made of; `direction` is zero for a shot that goes nowhere.
    void take(WdUnit& owner, Ref<WdAttack> attack, Vec2 from, Vec2 to);
    Vec2 pos() const { return node().localPosition().xy(); }
    /// From where a shot pushes what it hits on its way.
    Vec2 behind() const { return pos() - direction; }
    static void loseCc(const Ref<WdAttack>& attack);
    /// Hits by enemies hurt heroes, hits by heroes enemies; between others nothing happens.
    void deal(WdAttack& attack, WdUnit& unit, WdVec origin);
    /// False when it isn't heard.
    bool play(const std::string& sound);
    /// Of a shot that flies. What isn't heard of a hero's stands in the log.
    void playFireSound();
    Ref<WdPxEffect> playEffect(const Ref<WdPxEffect>& mold, Vec2 place);
    /// Turns what is drawn pointing up to where the shot flies.
    void pointTo(const std::vector<Ref<SceneNode>>& targets) const;
    float angle() const;
    /// What the triggers on that node and below it touch is told to this projectile.
    void receive(const Ref<SceneNode>& radar);
    /// Where the visible body is.
    Vec2 corePlace() const { return _core ? _core->position() : node().position(); }
};
