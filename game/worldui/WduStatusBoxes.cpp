/*
 * Fills the HUD boxes for remaining time, coins, potions and dungeon floor from the state of the
 * world. Each box with a Boot stores the world there and subscribes to the events that concern it,
 * so Boot has to come before a refresh. The events mostly serve as a signal: a refresh reads the
 * current state again instead of applying what the event carried. Potion items come from a pool
 * and hand their taps back to the box, which pauses the world while it explains them.
 */
#include "game/worldui/WduStatusBoxes.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/App.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/area/WdArea.hpp"
#include "game/areagen/WdAreaProfile.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduTimeBox);
REGISTER(WduCoinBox);
REGISTER(WduPotionItem);
REGISTER(WduPotionBox);
REGISTER(WduTopDungeonNav);
REGISTER(WduGuard);
CALLABLE(WduPotionItem, OnClickPotion);

// --- Time

void WduTimeBox::Boot(World& world) {
    this->world = &world;
    world.eventBus->onAreaStart.Add(this, &WduTimeBox::OnAreaStart);
    Refresh();
}

void WduTimeBox::Refresh() {
    const WdAreaKey key = world->activeArea();
    const bool shown = key.IsParty() && key.type == WdPartyAreaType::Survival;
    get<Canvas>()->setEnabled(shown);
    // The old countdown is stopped in either case; on a change of area it would otherwise go on
    // writing the labels beside the new one.
    timeRoutine.stop();
    if (shown) timeRoutine = run(update());
}

Routine<> WduTimeBox::update() {
    // Starting from -1 makes the first pass write the text at once, even if no time is left. After
    // that the time is polled ten times a second, but the labels are touched only when the
    // rounded-up second changes: 74.2 seconds left show as 1:15.
    for (remain = -1; remain != 0; co_await seconds(0.1)) {
        const int now = WdUtil::Ceil(world->area->entity->remainTime());
        if (now == remain) continue;
        remain = now;
        _text->text = Format(now);
        _text->node().setActive(now > 0);
        won->setActive(now == 0);
    }
    co_await seconds(3);
    get<Canvas>()->setEnabled(false);  // it would cover what the doors promise
}

std::string WduTimeBox::Format(int seconds) {
    // Seconds below ten get a leading zero: 65 splits into 1 and 5 and becomes 1:05.
    return str(seconds / 60, seconds % 60 < 10 ? ":0" : ":", seconds % 60);
}

void WduTimeBox::fields(rec::Fields& v) { v("_text", _text)("won", won); }

// --- Coins

void WduCoinBox::Boot(World& world) {
    this->world = &world;
    world.eventBus->onAreaStart.Add(this, &WduCoinBox::OnAreaStart);
    world.eventBus->onCoinUpdated.Add(this, &WduCoinBox::OnCoinUpdated);
    RefreshAll();
}

void WduCoinBox::RefreshAll() {
    const WdAreaKey key = world->activeArea();
    node().setActive(key.IsParty());
    if (!key.IsParty()) return;
    get<UiRect>()->setAnchoredPosition(key.IsVillage() ? villagePos : dungeonPos);
    Refresh(false);
}

int WduCoinBox::current() const {
    const WdPlayerEntity& player = *world->player();
    // The village shows the coins of the player's asset, other areas those of the battle book, or
    // 0 without a book.
    if (world->activeArea().IsVillage()) return player.asset.coin;
    return player.battleBook ? player.battleBook->coin : 0;
}

void WduCoinBox::Refresh(bool easing) {
    refreshRoutine.stop();
    if (!easing) return write(current());
    // Counts from the last number written, so a change during a running count goes on from what is
    // on the screen. From 100 to 140, v = 0.5 writes 120. The routine runs on App::mainUI and not
    // on this box, so the callback holds its own reference and checks it.
    auto count = [self = Ref<WduCoinBox>(this), from = lastValue, to = current()](float v) {
        if (self) self->write(WdUtil::RoundToEven(lerp(float(from), float(to), std::clamp(v, 0.f, 1.f))));
    };
    refreshRoutine = App::mainUI->Run(TweenExtensions::RunEase(EaseType::easeOutQuad, 0.5f, count));
}

void WduCoinBox::write(int value) {
    lastValue = value;
    amountText->text = str(value);
}

void WduCoinBox::fields(rec::Fields& v) {
    v("amountText", amountText)("villagePos", villagePos)("dungeonPos", dungeonPos);
}

// --- Potions

constexpr int bonusLifeCode = 453;

void WduPotionItem::Display(Ref<WdPotion> potion, Vec2 position) {
    this->potion = potion;
    icon->sprite = spritePooler->GetMaterial(potion->code + 10);
    get<UiRect>()->setAnchoredPosition(position);
    // A pooled item may have been used before, so its scale is set anew along with its picture and
    // place.
    node().setLocalScale({1, 1, 1});
}

void WduPotionItem::OnClickPotion() {
    if (onClick) onClick(potion);
}

void WduPotionItem::fields(rec::Fields& v) { v("icon", icon); }

void WduPotionBox::Boot(World& world) {
    this->world = &world;
    WdEventBus& bus = *world.eventBus;
    bus.onAreaStart.Add(this, &WduPotionBox::OnAreaStart);
    bus.onPotionGet.Add(this, &WduPotionBox::OnPotion);
    bus.onPotionDrink.Add(this, &WduPotionBox::OnPotion);
    bus.onHeroBack.Add(this, &WduPotionBox::Refresh);
    bus.onSkillUpdated.Add(this, &WduPotionBox::OnSkillUpdated);
    bus.onBonusLifeFired.Add(this, &WduPotionBox::OnBonusLifeFired);
    runNextFrame([this] { Refresh(); });
}

void WduPotionBox::OnSkillUpdated(WdSkillKey key) {
    const Ref<RuleSkill> skill = ruleService->GetSkill(key);
    // Other skills don't change what this box shows.
    if (skill && skill->type == WdSkillType::BonusLife) Refresh();
}

void WduPotionBox::OnBonusLifeFired() {
    runAfter(0.1, [this] { Refresh(); });
}

void WduPotionBox::Refresh() {
    const WdAreaKey key = world->activeArea();
    get<Canvas>()->setEnabled(!key.IsShelter());
    // The items go back before the early exit below, so none from the last area stay on display in
    // a shelter or gym.
    goPooler->Return(items, true);
    if (key.IsShelter() || key.IsGym()) return;
    if (const Ref<WdBattleBook> book = world->player()->battleBook)
        for (const Ref<WdPotion>& potion : book->potions) add(potion);
    WdHero& hero = *world->hero;
    // The bonus life is shown as a made-up potion with a code of its own, and only as long as the
    // hero hasn't died.
    if (hero.HasBonusLife() && hero.entity->deadCount == 0) {
        auto life = make<WdPotion>();
        life->code = bonusLifeCode;
        // Stored as a percentage for the text: a bonusLife of 0.3 becomes 30.
        life->hpRate = WdUtil::Round(hero.entity->stats.bonusLife * 100);
        add(life);
    }
    // Below the minimap and the coins
    const float minimap = world->area->profile->showMinimap ? 165 : 0, coins = key.IsParty() ? 100 : 0;
    // With a minimap in the party world, y is -15 - 165 - 100 = -280; with neither it is -15.
    get<UiRect>()->setAnchoredPosition({-20, -15 - minimap - coins});
}

void WduPotionBox::add(Ref<WdPotion> potion) {
    Ref<WduPotionItem> item = goPooler->Get(mold, &node());
    // The place follows from the number of items already listed, so this has to run before
    // push_back: the third item finds two and sits at -160.
    item->Display(potion, {0, -80 * float(items.size())});
    item->onClick = [this](Ref<WdPotion> potion) { run(explain(potion)); };
    items.push_back(item);
}

Routine<> WduPotionBox::explain(Ref<WdPotion> potion) {
    const char* key = potion->code == bonusLifeCode ? "hp.bonus.desc" : "potion.desc";
    // The pause lasts as long as the coroutine waits for the alert. Play is then set under the
    // same name as Pause.
    world->SetState(WorldState::Pause, "PotionItem");
    co_await worldService->presenters->alerts()->OpenAlertWait(WduAlertType::System,
                                                               sbService->Get(key, potion->hpRate));
    world->SetState(WorldState::Play, "PotionItem");
}

void WduPotionBox::fields(rec::Fields& v) { v("mold", mold); }

// --- Act and floor

void WduTopDungeonNav::Boot(World& world) {
    this->world = &world;
    world.eventBus->onAreaStart.Add(this, &WduTopDungeonNav::OnAreaStart);
    world.eventBus->onEnemyDead.Add(this, &WduTopDungeonNav::OnEnemyDead);
    Refresh();
}

void WduTopDungeonNav::Refresh() {
    const WdAreaKey key = world->activeArea();
    // The text is written in every area; the canvas alone decides whether it is seen.
    nameLabel->text = str(sbService->Get(str("act.name.", key.act)), ' ', key.level, '\n',
                          sbService->Get("ui.minimap.left", world->area->enemies.size()));
    get<Canvas>()->setEnabled(key.IsDungeon());
}

void WduTopDungeonNav::fields(rec::Fields& v) { v("nameLabel", nameLabel); }
