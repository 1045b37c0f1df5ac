/*
 * Fills the unlock tree popup, its pages and their cells. The popup writes the points text and the
 * level gauge, while the page box passes refreshes on to its pages. A page takes a cell from the
 * pool for each rule of its own number that isn't hidden, and the cell draws itself from a state
 * derived from what the player has learned. A click travels the other way: from the cell to the
 * page, which opens the info popup, and on to the box, which keeps the key so that the focus can
 * return there.
 */
#include "game/progression/WduUnlockPopup.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Ui.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WduUnlockCell);
REGISTER(WduUnlockHint);
REGISTER(WduUnlockPage);
REGISTER(WduUnlockPageBox);
REGISTER(WduUnlockPopup);
CALLABLE(WduUnlockCell, OnClickCell);
CALLABLE(WduUnlockHint, OnClickInfo);

// --- A node

void WduUnlockCell::Display(Ref<RuleUnlock> rule, float x, float y,
                            std::function<void(Ref<RuleUnlock>)> onClick) {
    this->rule = rule;
    this->onClick = std::move(onClick);
    get<UiRect>()->setAnchoredPosition({x, y});
    get<CanvasGroup>()->alpha = 0;
    // A pooled cell may still hold the same state from another rule, so it is drawn anew whatever
    // UpdateState() returns.
    UpdateState();
    RefreshUI();
    node().setLocalScale({0.9f, 0.9f, 1});
    // The cells appear in a wave from the origin of the grid: one at (2, -1) waits (2 + 1) * 0.1 =
    // 0.3 seconds.
    run(appear(float(std::abs(rule->pos.x) + std::abs(rule->pos.y)) * 0.1f));
}

Routine<> WduUnlockCell::appear(float delay) {
    co_await seconds(delay);
    // The fade isn't awaited, so it runs together with the wobble.
    run(TweenExtensions::AlphaTo(get<CanvasGroup>(), EaseType::easeOutQuad, 0.1f, 1, {}, false));
    co_await PlayJellyEffect({}, {});
}

// The order of the tests matters. A learned node stays Learned even if its rule isn't visible, and
// an invisible one is Locked even if all it requires is learned. A visible node that requires
// nothing is Opened at once, since all_of is true for an empty list. CanSee is left for nodes
// where `required1` is learned but something else is still lacking.
WduUnlockState WduUnlockCell::stateNow() const {
    const WdPlayerEntity& player = *playerService->GetPlayer();
    auto learned = [&](int no) { return player.IsUnlockedInScenario(no); };
    if (learned(rule->no)) return WduUnlockState::Learned;
    if (!rule->visible) return WduUnlockState::Locked;
    if (std::ranges::all_of(rule->required, learned)) return WduUnlockState::Opened;
    return learned(rule->required1) ? WduUnlockState::CanSee : WduUnlockState::Locked;
}

bool WduUnlockCell::UpdateState() { return std::exchange(state, stateNow()) != state; }

void WduUnlockCell::RefreshUI() {
    const bool locked = state == WduUnlockState::Locked, learned = state == WduUnlockState::Learned;
    // The colours are picked by the number of the state, so this list must keep the order of
    // WduUnlockState.
    background->color = std::array{colorLocked, colorCanSee, colorOpened, colorLearned}[size_t(state)];
    icon->sprite = spritePooler->GetUnlock(locked ? 0 : rule->no);
    icon->color = Color{1, 1, 1, locked || learned ? 1 : 0.5f};
    UpdateArm();
}

void WduUnlockCell::UpdateArm() {
    // Row numbers grow downwards, so the upper neighbour is at y - 1. A node at (2, 1) that
    // requires the one at (2, 0) shows armT. Requirements on other pages or further away get no
    // arm.
    const std::pair<Ref<SceneNode>, WdVecInt> arms[] = {
        {armL, {-1, 0}}, {armR, {1, 0}}, {armT, {0, -1}}, {armB, {0, 1}}};
    for (const auto& [arm, side] : arms)
        arm->setActive(std::ranges::any_of(rule->required, [&, side = side](int no) {
            const Ref<RuleUnlock> other = ruleService->unlocks.find(no);
            return other && other->page == rule->page && other->pos == rule->pos + side;
        }));
}

void WduUnlockCell::OnClickCell() {
    if (state != WduUnlockState::Locked) onClick(rule);
}

void WduUnlockCell::fields(rec::Fields& v) {
    WduUnlockCellBase::fields(v);
    v("colorLocked", colorLocked)("colorCanSee", colorCanSee)("colorOpened", colorOpened);
    v("colorLearned", colorLearned)("armL", armL)("armR", armR)("armT", armT)("armB", armB);
}

// --- A page

void WduUnlockHint::Display() {
    constexpr int book = 811;
    node().setActive(bool(materialService->GetAtChest(book)));
}

void WduUnlockHint::OnClickInfo() {
    worldService->presenters->alerts()->OpenAlert(WduAlertType::System, sbService->Get("unlock.hint"));
}

void WduUnlockPage::Display(bool easing, OnClick onClick) {
    this->onClick = std::move(onClick);
    RefreshLockBox();
    RefreshItems(easing);
    if (hint) hint->Display();
}

// With `easing` the cells stay and only refresh themselves, which keeps their places and the
// focus. Without it they go back to the pool and are built again, so the appearing effect plays
// from the start.
void WduUnlockPage::RefreshItems(bool easing) {
    constexpr float step = 140;
    if (easing) {
        for (const Ref<WduUnlockCell>& item : items) item->Refresh();
        return;
    }
    goPooler->Return(items, true);
    for (const auto& [no, rule] : ruleService->unlocks) {
        if (rule->page != page || rule->hidden) continue;
        const Ref<WduUnlockCell> item = goPooler->Get(mold, &body->node());
        // The y is negated because the screen counts upwards: a rule at x 2, y 1 lands at (280,
        // -140).
        item->Display(rule, step * float(rule->x), -step * float(rule->y),
                      [this](Ref<RuleUnlock> rule) { OnClickCell(rule); });
        items.push_back(item);
    }
}

void WduUnlockPage::RefreshLockBox() {
    // Leaving here keeps the body as it is and doesn't touch `lockBox`, which a page without a
    // lock may not have.
    if (unlockHistory == WdActionHistoryType::None) return;
    const bool open = historyService->HasActionHistory(unlockHistory);
    lockBox->node().setActive(!open);
    body->node().setActive(open);
    if (open) return;
    const Ref<WduPopups> popups = worldService->presenters->ui()->popups;
    lockItem->Display([popups] { popups->PlayShake(4, 0.1f, 1, false); }, [this] { OnUnlockDone(); });
}

void WduUnlockPage::OnUnlockDone() {
    // The history is written without waiting for the effect, so the page counts as open even if
    // the effect never reaches its end.
    run(PlayUnlock());
    historyService->AddActionHistory(unlockHistory);
}

Routine<> WduUnlockPage::PlayUnlock() {
    // The colour is kept because the box blinks: away from it, back to it and away again, before
    // its alpha fades. With the last pause this takes about 1.5 seconds.
    const Color color = lockBox->color;
    co_await TweenExtensions::ColorTo(Ref<Graphic>(lockBox), EaseType::easeOutQuad, 0.25f, Color{});
    co_await TweenExtensions::ColorTo(Ref<Graphic>(lockBox), EaseType::easeInQuad, 0.25f, color);
    worldService->presenters->ui()->popups->PlayShake(4, 0.2f, 2, false);
    co_await TweenExtensions::ColorTo(Ref<Graphic>(lockBox), EaseType::easeOutQuad, 0.25f, Color{});
    co_await TweenExtensions::AlphaTo(lockBox->get<CanvasGroup>(), EaseType::easeInQuad, 0.25f, 0, {}, false);
    lockBox->node().setActive(false);
    co_await seconds(0.5);
    body->node().setActive(true);
    // The cells are built again rather than eased, so that they make their entrance now that the
    // body is showing.
    RefreshItems(false);
    if (!items.empty()) items.front()->get<Button>()->select();
}

void WduUnlockPage::OnClickCell(Ref<RuleUnlock> rule) {
    worldService->presenters->popups()->OpenPopup(WduPopupType::UnlockInfo, rule);
    onClick(rule);
}

// Null when this page has no such cell; the page box relies on that to go on to its next page.
Ref<WduUnlockCell> WduUnlockPage::GetCell(int key) const {
    const auto found =
        std::ranges::find_if(items, [key](const auto& item) { return item->rule->key() == key; });
    return found == items.end() ? nullptr : *found;
}

void WduUnlockPage::fields(rec::Fields& v) {
    v("mold", mold)("page", page)("body", body)("lockBox", lockBox);
    v("unlockHistory", unlockHistory)("lockItem", lockItem)("hint", hint);
}

// --- All pages

void WduUnlockPageBox::Ready() {
    // Until a cell is clicked, the focus belongs to the node with this key.
    selected = RuleUnlock::BuildKey(WdResourceType::Building, 1);
    WduUnlockPager::Ready();
}

void WduUnlockPageBox::Refresh(bool easing) {
    for (const Ref<WduUnlockPage>& page : pages)
        page->Display(easing, [this](Ref<RuleUnlock> rule) { selected = rule->key(); });
}

void WduUnlockPageBox::OnSelect() {
    // The first page that has the cell wins. If none has it, the focus stays where it is.
    for (const Ref<WduUnlockPage>& page : pages)
        if (const Ref<WduUnlockCell> cell = page->GetCell(selected)) return cell->get<Button>()->select();
}

void WduUnlockPageBox::fields(rec::Fields& v) {
    WduUnlockPager::fields(v);
    v("pages", pages);
}

// --- The tree

void WduUnlockPopup::OnOpened() {
    RefreshUI();
    WduUnlockTree::OnOpened();
}

void WduUnlockPopup::RefreshUI() {
    const WdPlayerEntity& player = *world()->player();
    remainPointText->text = player.unlocked.size() < ruleService->unlocks.size()
                                ? sbService->Get("ul.remain.point", player.remainUnlockPoint)
                                : sbService->Get("ul.not.remained");
    // Either row may be missing. Without one for this level the gauge counts from 0; without one
    // for the next level it is full. With rows at 100 and 300, a player with 150 gets (150 - 100)
    // / (300 - 100) = 0.25.
    const Ref<RulePlayerExp> now = ruleService->playerExp.find(player.level),
                             next = ruleService->playerExp.find(player.level + 1);
    const int from = now ? now->exp : 0;
    expGauge->value = next ? float(player.exp - from) / float(next->exp - from) : 1;
}

void WduUnlockPopup::OnUnlock(int no) {
    WduUnlockTree::OnUnlock(no);
    RefreshUI();
}

void WduUnlockPopup::fields(rec::Fields& v) {
    WduUnlockTree::fields(v);
    v("remainPointText", remainPointText)("pageBox", pageBox)("expGauge", expGauge);
}
