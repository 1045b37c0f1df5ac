/*
 * Builds the views of materials and items lying on the ground. Each Generate() takes an actor from
 * the pool, hangs a core on its anchor, scales it, picks the sprite and only then boots the actor,
 * which starts its watch for the hero.
 */
#include "game/views/WdDropFactory.hpp"

#include "engine/draw/SpriteRenderer.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/RuleItemRows.hpp"

REGISTER(WdDropMaterialFactory);
REGISTER(WdDropItemFactory);

static constexpr float size = 0.9f;  // of an icon on the ground

void WdDropMaterialFactory::fields(rec::Fields& v) {
    WdCoreFactory::fields(v);
    v("light1", light1);
}

Ref<WdUnitActorCore> WdDropMaterialFactory::NewCore(int code, SceneNode* parent) {
    // A material with code 37 but no core 37 gets core 0; Generate() still looks up the icon by
    // 37.
    return WdCoreFactory::NewCore(HasCore(code) ? code : 0, parent);
}

Ref<GoItem> WdDropMaterialFactory::GenerateDeco(WdMaterialDeco deco, SceneNode* anchor) {
    return deco == WdMaterialDeco::Light1 ? goPooler->Get(light1, anchor) : nullptr;
}

Ref<WdDropMaterialActor> WdDropMaterialFactory::Generate(WdDropMaterial& mat) {
    const auto view = goPooler->Get<WdDropMaterialActor>(this->view, bucket(mat.type()));
    const Ref<WdUnitActorCore> core = NewCore(mat.code(), view->anchor());
    if (!core) {
        // The actor was taken before the core was known to exist, so it has to go back; OnBorn()
        // skips the pop on null.
        goPooler->Return(view);
        return nullptr;
    }
    core->node().setLocalScale({size, size, size});
    // A core with art of its own keeps its look.
    if (core->art.empty()) core->spriteRenderer()->sprite = spritePooler->GetMaterial(mat.code());
    view->Boot(mat, *core);
    view->SetDeco(GenerateDeco(mat.rule->deco, view->anchor()));
    return view;
}

Ref<WdDropItemActor> WdDropItemFactory::Generate(WdDropItem& item) {
    const auto view = goPooler->Get<WdDropItemActor>(this->view, bucket(item.type()));
    const Ref<WdUnitActorCore> core = NewCore(0, view->anchor());
    if (!core) {
        goPooler->Return(view);
        return nullptr;
    }
    core->node().setLocalScale({size, size, size});
    // Must come before Boot(), which copies this sprite to the shadow.
    core->spriteRenderer()->sprite = spritePooler->GetItem(item.code());
    view->Boot(item, *core);
    return view;
}
