/*
 * Opens boxes and picks looks. A touch walks the hero up to the box and only then starts a routine
 * or a popup; in the routines, isOpening keeps a second start out while the first one waits.
 * Whether a box is open is kept in its WdChestValue, and Refresh derives light, collider and clip
 * from that, so a change has to be remembered before Refresh is called. The pack shows the look
 * stored in its value, the random core draws one.
 */
#include "game/views/WdUnitDcChest.hpp"

#include "engine/animation/Animator.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "engine/motion/Collider.hpp"
#include "game/app/SceneNodeExtensions.hpp"
#include "game/app/SoundService.hpp"
#include "game/area/WdArea.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdMaterialEntity.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdUnitDcChest);
REGISTER(WdUnitDcMatChest);
REGISTER(WdUnitDcAdsChest);
REGISTER(WdUnitDcPack);
REGISTER(WdUnitDcRandomCore);

static constexpr float range = 0.5f;  // from which heroes open them

// --- All boxes

void WdUnitDcBox::fields(rec::Fields& v) { v("animator", animator)("light", light)("collider", collider); }

bool WdUnitDcBox::IsOpened() const {
    const auto chest = value<WdChestValue>();
    return chest && chest->opened;
}

void WdUnitDcBox::Refresh() {
    const bool closed = canOpen();
    isOpening = false;
    SceneNodeExtensions::SetActive(light, closed);
    if (collider) collider->setEnabled(closed);
    animator->play(look());
}

Routine<> WdUnitDcBox::open(Ref<WdHero> hero, std::string clip, int key) {
    soundService->PlayFx("unlock");
    co_await seconds(0.1);
    soundService->PlayFx("chest");
    animator->play(clip);
    SceneNodeExtensions::SetActive(light, false);
    co_await seconds(0.25);
    // Key, box and what is in it change at one moment: who leaves before loses nothing.
    if (key > 0 && !materialService->ReduceMaterialAtChest(key, 1)) {
        Refresh();
        co_return;
    }
    WdChestValue chest = value<WdChestValue>().value_or(WdChestValue());
    // The rewards are taken out of the value before it is remembered, so the stored chest is both
    // opened and empty.
    handOut(*hero, std::exchange(chest.rewards, {}));
    chest.opened = true;
    remember(chest);
    isOpening = false;
}

// --- Chests

void WdUnitDcChest::OnTouch(WdHero& hero) {
    walkHere(hero, range, [this, hero = Ref<WdHero>(&hero)] { run(OnDone(hero)); });
}

Routine<> WdUnitDcChest::OnDone(Ref<WdHero> hero) {
    // Asked on arrival, as the box may have been opened during the walk.
    if (isOpening || IsOpened()) co_return;
    const auto chest = value<WdChestValue>();
    const int key = chest ? chest->locked : 0;
    if (key > 0) {
        const Ref<WdMaterialEntity> keys = materialService->GetAtChest(key);
        // A key turns only in a shelter and only with at least one of it in store; an amount of 0
        // gets the alert, too.
        if (!area().key().IsShelter() || !keys || keys->amount <= 0) {
            const std::string name = sbService->Get(str("mat.name.", key));
            presenters().alerts()->OpenAlert(WduAlertType::System, sbService->Get("need.key.to.open", name));
            co_return;
        }
        const auto show = make<WdUnitAction>(WdUnitActionType::CarryIdle);
        show->param1 = key;
        show->irrevocable = true;
        hero->actor->PlayActions({show});
        // Set before the wait, or a second arrival within that second would get past the check at
        // the top.
        isOpening = true;
        co_await seconds(1);
    }
    isOpening = true;
    co_await open(hero, "Unlock", key);
}

// --- The materials of the village

void WdUnitDcMatChest::OnTouch(WdHero& hero) {
    walkHere(hero, range, [this] { run(ShowPopup()); });
}

Routine<> WdUnitDcMatChest::ShowPopup() {
    if (std::exchange(isOpening, true)) co_return;
    soundService->PlayFx("unlock");
    co_await seconds(0.1);
    soundService->PlayFx("chest");
    animator->play("Unlock");
    co_await seconds(0.25);
    co_await presenters().popups()->OpenPopupWait(WduPopupType::Chest);
    co_await seconds(0.4);
    animator->play("Idle");
    isOpening = false;
}

// --- Opened by a popup

void WdUnitDcAdsChest::fields(rec::Fields& v) {
    WdUnitDcBox::fields(v);
    v("popup", popup);
}

void WdUnitDcAdsChest::OnTouch(WdHero& hero) {
    walkHere(hero, range, [this, hero = Ref<WdHero>(&hero)] {
        hero->SetState(WdUnitState::Idle);
        presenters().popups()->OpenPopup(popup, Ref<WdUnitDcAdsChest>(this));
    });
}

void WdUnitDcAdsChest::Open() {
    WdChestValue chest = value<WdChestValue>().value_or(WdChestValue());
    chest.opened = true;
    remember(chest);
    Refresh();
}

// --- Things of many looks

void WdUnitDcPack::fields(rec::Fields& v) { v("target", target)("sprites", sprites); }

void WdUnitDcPack::OnBoot() {
    const auto pack = value<WdPackValue>();
    // A negative index turns into a huge size_t and fails the bounds check, so the sprite stays as
    // it was.
    if (pack && size_t(pack->selected) < sprites.size()) target->sprite = sprites[size_t(pack->selected)];
}

void WdUnitDcRandomCore::Refresh() {
    // onCreate and OnBoot both come here: the first one draws, the other keeps that choice until
    // OnReturn clears ready. A draw before there is a unit uses the shared WdRandom instead of the
    // world's.
    if (std::exchange(ready, true)) return;
    const std::vector<Ref<SceneNode>>& looks = node().children();
    const int chosen = (unit ? unit->ws().random : WdRandom::instance()).NextInt(int(looks.size()));
    for (size_t i = 0; i < looks.size(); ++i) looks[i]->setActive(int(i) == chosen);
}
