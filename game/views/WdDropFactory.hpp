#pragma once
#include "game/views/WdCoreFactory.hpp"
#include "game/views/WdDropActor.hpp"
#include "game/views/WdUnitWiggleLight.hpp"

class WdSpritePooler;
enum class WdMaterialDeco : int;

class WdDropMaterialFactory : public WdCoreFactory {
    AutoWired<WdSpritePooler> spritePooler;

  public:
    Ref<Mold> light1;  // of what glows

    /// What has no core of its own shows its icon on the core of code 0.
    Ref<WdUnitActorCore> NewCore(int code, SceneNode* parent);
    Ref<GoItem> GenerateDeco(WdMaterialDeco deco, SceneNode* anchor);
    Ref<WdDropMaterialActor> Generate(WdDropMaterial& mat);
    void fields(rec::Fields& v) override;
};

/// All items share one core.
class WdDropItemFactory : public WdCoreFactory {
    AutoWired<WdSpritePooler> spritePooler;

  public:
    Ref<WdDropItemActor> Generate(WdDropItem& item);
};
