#pragma once
#include "game/area/WdDropItem.hpp"
#include "game/units/WdDropMaterial.hpp"
#include "game/views/WdThingActor.hpp"

class SoundService;
class SpriteRenderer;

/// View of something dropped: it pops out of where it comes from, lies there, and flies to the hero who comes
/// near. Only this collects it.
class WdDropActor : public WdThingActor {
    AutoWired<SoundService> soundService;

  public:
    static constexpr float reach = 2.25f;  // of the hero: from there it flies to him
    void PlayPop(WdVec from, WdVec to);
    virtual std::string GetSoundFx() const { return "blip"; }

  protected:
    /// Watches for the hero from now on.
    void watch(WdUnit& drop) { run(absorb(&drop)); }
    void die();

  private:
    Routine<> absorb(Ref<WdUnit> drop);
    Handle<> popRoutine;
};

class WdDropMaterialActor : public WdThingActorOf<WdIDropMaterialActor, WdDropActor> {
  public:
    Ref<WdDropMaterial> mat;

    void Boot(WdDropMaterial& mat, WdUnitActorCore& core);
    /// What glows with it, or none.
    void SetDeco(Ref<GoItem> item);
    std::string GetSoundFx() const override;
    void OnHit(const WdDamage&) override {}
    void OnDead() override { die(); }

  protected:
    WdVec* recordPos() override { return mat ? &mat->entity->pos : nullptr; }
    void release() override;

  private:
    Ref<GoItem> deco;
};

class WdDropItemActor : public WdThingActorOf<WdIDropItemActor, WdDropActor> {
  public:
    Ref<WdDropItem> item;
    Ref<SpriteRenderer> shadow;  // of the item's own shape

    void Boot(WdDropItem& item, WdUnitActorCore& core);
    void OnHit(const WdDamage&) override {}
    void OnDead() override { die(); }
    void fields(rec::Fields& v) override;

  protected:
    WdVec* recordPos() override { return item ? &item->entity->pos : nullptr; }
    void release() override;
};
