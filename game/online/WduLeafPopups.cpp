#include "game/online/WduLeafPopups.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/online/AdsService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/views/WdUnitDcChest.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdRandom.hpp"
#include "game/world/WdReward.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduLeafItem);
REGISTER(WduDeckAdsPopup);
REGISTER(WduDeckChestAdsPopup);
CALLABLE(WduLeafItem, OnClickItem);
CALLABLE(WduLeafPopup, OnClickAds);
CALLABLE(WduDeckAdsPopup, OnClickDeck);

// --- A leaf

void WduLeafItem::onCreate() {
    button = get<Button>();
    image = get<Image>();
    rt = get<UiRect>();
}

void WduLeafItem::Play(Action onClick, Action onLanded) {
    this->onClick = std::move(onClick);
    button->interactable = false;
    image->color = Color{1, 1, 1, 0};
    const float x = float(WdRandom::instance().Range(-180, 180));
    rt->setAnchoredPosition({x, 180});
    run(TweenExtensions::ColorTo(Ref<Graphic>(image), EaseType::easeInQuad, 0.2f, Color{}));
    run(TweenExtensions::MoveTo(rt, EaseType::easeInQuad, 0.5f, Vec2{x, 0}, false, {}, [this, onLanded] {
        button->interactable = true;
        onLanded(*this);
    }));
}

// --- Leaves that fall

void WduLeafPopup::fields(rec::Fields& v) {
    v("btnAds", btnAds)("sandBox", sandBox)("messageBox", messageBox)("mold", mold)("leavesText", leavesText);
}

void WduLeafPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    Refresh();
    for (const Ref<WduLeafItem>& leaf : items) goPooler->Return(leaf);
    items.clear();
    const int onGround = std::max(0, world()->player()->groundLeaves);
    messageBox->setActive(onGround > 0);
    run(GenerateLeaves(onGround, 0.05f));
}

int WduLeafPopup::GetCurrentLeaves() const { return world()->player()->leaves; }

void WduLeafPopup::Refresh() { leavesText->text = str(GetCurrentLeaves()); }

Routine<> WduLeafPopup::GenerateLeaves(int count, float interval) {
    focusNext = items.empty();
    for (int i = 0; i < count; ++i) {
        // Beneath another popup keys and pad would find it.
        while (!App::mainUI->IsTopPopup(this)) co_await nextFrame();
        const Ref<WduLeafItem> leaf = goPooler->Get(mold, &sandBox->node());
        leaf->Play([this](WduLeafItem& picked) { OnClickLeaf(picked); },
                   [this](WduLeafItem& landed) { OnLanded(landed); });
        items.insert(leaf);
        co_await seconds(interval);
    }
}

void WduLeafPopup::OnClickLeaf(WduLeafItem& leaf) {
    const Ref<WduLeafItem> picked(&leaf);
    goPooler->Return(picked);
    items.erase(picked);
    WdPlayerEntity& player = *world()->player();
    ++player.leaves;
    --player.groundLeaves;
    Refresh();
    for (const Ref<WduLeafItem>& next : items)
        if (next->button->interactable) return next->button->select();
    focusNext = true;
    if (!items.empty()) return;
    accountService->SaveAll();
    messageBox->setActive(player.groundLeaves > 0);
}

void WduLeafPopup::OnLanded(WduLeafItem& leaf) {
    if (std::exchange(focusNext, false)) leaf.button->select();
}

// --- Films

/// Whatever becomes of the popup meanwhile: what was earned is given.
void WduLeafPopup::OnClickAds() {
    if (Bec::instance.Can()) App::mainUI->Run(watch());
}

Routine<> WduLeafPopup::watch() {
    const Ref<WduLeafPopup> self(this);
    const bool earned = co_await adsService->ShowRewardInSilence();
    if (earned && self) OnEarned();
}

void WduLeafPopup::earn(int leaves) {
    world()->player()->groundLeaves += leaves;
    btnAds->interactable = false;
    messageBox->setActive(true);
    run(GenerateLeaves(leaves, 0.5f));
    accountService->SaveAll();
}

// --- Duckboards for leaves

void WduDeckAdsPopup::fields(rec::Fields& v) {
    WduLeafPopup::fields(v);
    v("btnGet", btnGet)("messageText", messageText);
}

void WduDeckAdsPopup::OnDisplay(const PopupParam& param) {
    deckPrice = world()->entity->no > 1 ? 20 : 150;
    WduLeafPopup::OnDisplay(param);
    refreshAfterPause();
}

void WduDeckAdsPopup::Refresh() {
    WduLeafPopup::Refresh();
    btnGet->interactable = GetCurrentLeaves() >= deckPrice;
    btnAds->interactable = Time::real - lastAdsTime >= adsPause;
    messageText->text = sb->Get("deck2.desc", deckPrice);
}

void WduDeckAdsPopup::OnEarned() {
    lastAdsTime = Time::real;
    earn(kAdsRewardAmount);
    refreshAfterPause();
}

/// The button for the next film comes back by itself.
void WduDeckAdsPopup::refreshAfterPause() {
    const double left = lastAdsTime + adsPause - Time::real;
    if (left > 0) runAfter(left + 0.1, [this] { Refresh(); }, false);
}

void WduDeckAdsPopup::OnClickDeck() {
    if (MayTake() && GetCurrentLeaves() >= deckPrice) run(buyDeck());
}

Routine<> WduDeckAdsPopup::buyDeck() {
    materialService->AddToChest(kDeckCode, 1, true);
    world()->player()->leaves -= deckPrice;
    Refresh();
    accountService->SaveAll();  // before the show: whoever leaves during it has paid, and has the deck
    co_await worldService->presenters->popups()->OpenPopupWait(WduPopupType::Reward,
                                                               WdReward{WdRewardType::Material, kDeckCode});
}

// --- The chest

void WduDeckChestAdsPopup::fields(rec::Fields& v) {
    WduLeafPopup::fields(v);
    v("getText", getText);
}

bool WduDeckChestAdsPopup::Accepts(const PopupParam& param) const {
    return std::any_cast<Ref<WdUnitDcAdsChest>>(&param);
}

void WduDeckChestAdsPopup::OnDisplay(const PopupParam& param) {
    chest = std::any_cast<Ref<WdUnitDcAdsChest>>(param);
    WduLeafPopup::OnDisplay(param);
}

void WduDeckChestAdsPopup::Refresh() {
    WduLeafPopup::Refresh();
    if (!chest) return;
    btnAds->interactable = !chest->IsOpened();
    getText->text = sb->Get("deck2.ads") + " x2";
}

void WduDeckChestAdsPopup::OnEarned() {
    if (chest) chest->Open();
    earn(kAdsRewardAmount);
    Refresh();
}
