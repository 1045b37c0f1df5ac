/*
 * Keeps the buttons of the HUD's bars in step with the world. Boot subscribes a button to the
 * events that concern it and calls Refresh, which works out the whole look from the world and the
 * services and not from what an event carries. So Refresh may run at any time and as often as
 * wanted, once Boot has stored the world. The village bar reads two of the results back for the
 * pad: canUnlock and CanBuild.
 */
#include "game/worldui/WduNavButtons.hpp"

#include "game/area/WdBuildingService.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/World.hpp"
#include "game/worldui/WduWidgets.hpp"

REGISTER(WduHeroButton);
REGISTER(WduSkillButton);
REGISTER(WduSkillButton2);
REGISTER(WduUnlockButton);
REGISTER(WduBuildButton);
REGISTER(WduDeckButton);

void WduNavButton::Boot(World& world) {
    // Booting again with the same world only refreshes; subscribing twice would run each handler
    // twice for one event.
    if (this->world != &world) listen(*world.eventBus);
    this->world = &world;
    Refresh();
}

// --- Hero

void WduHeroButton::listen(WdEventBus& bus) {
    bus.onHeroExpUp.Add(this, &WduHeroButton::Refresh);
    bus.onHeroLevelUp.Add(this, &WduHeroButton::Refresh);
    bus.onHeroUpdated.Add(this, &WduHeroButton::Refresh);
    bus.onAreaStart.Add(this, &WduHeroButton::OnAreaStart);
}

void WduHeroButton::Refresh() {
    node().setActive(!world->activeArea().IsGym());
    const WdHeroEntity& hero = *world->hero->entity;
    face->sprite = spritePooler->GetHeroFace(hero.code);
    // The gauge below needs the experience of this level and of the next, and the highest level
    // has no next one.
    if (hero.level < 1 || hero.level >= ruleService->maxHeroLevel) {
        expGauge->value = 0;
        return;
    }
    const bool story = world->type() == WorldType::Scenario;
    expGauge->node().setActive(story);
    if (story) {
        const float from = float(ruleService->heroLevels.at(hero.level)->exp);
        const float to = float(ruleService->heroLevels.at(hero.level + 1)->exp);
        // With 100 for this level, 190 for the next and 130 reached, the rate is 30 / 90, a third;
        // FillGauge makes it (3 + 3) / 16 = 0.375.
        expGauge->value = FillGauge((float(hero.exp) - from) / (to - from));
    }
    alertIcon->setActive(hero.hasNewItem);
}

float WduHeroButton::FillGauge(float rate) { return float(WdUtil::RoundToEven(9 * rate) + 3) * 0.0625f; }

void WduHeroButton::onFrame() {
    // Life is read each frame, since listen subscribes to no event for it. Frames may come before
    // Boot, hence the check.
    if (world) lifeGauge->value = world->hero->hpRate();
}

void WduHeroButton::fields(rec::Fields& v) {
    v("expGauge", expGauge)("lifeGauge", lifeGauge)("face", face)("alertIcon", alertIcon);
}

// --- Skills

void WduSkillButton::listen(WdEventBus& bus) {
    bus.onHeroExpUp.Add(this, &WduSkillButton::Refresh);
    bus.onHeroLevelUp.Add(this, &WduSkillButton::Refresh);
    bus.onHeroUpdated.Add(this, &WduSkillButton::Refresh);
}

int WduSkillButton::showPoints() {
    const int points = world->activeArea().IsGym() ? 0 : world->hero->entity->skillPoint;
    // A single point shows no number, three show "3". The caller gets the true count either way.
    remainText->text = points > 1 ? str(points) : "";
    return points;
}

void WduSkillButton::Refresh() {
    showPoints();
    node().setActive(!world->activeArea().IsGym() && !world->hero->entity->nextSkills.empty());
}

void WduSkillButton::fields(rec::Fields& v) { v("remainText", remainText); }

void WduSkillButton2::listen(WdEventBus& bus) {
    WduSkillButton::listen(bus);
    bus.onSkillEquip.Add(this, &WduSkillButton2::OnSkill);
}

// Leaves out the base's Refresh, which would hide the button when no skills wait. In the gym the
// count is 0, so the plain icon shows and the effect is hidden.
void WduSkillButton2::Refresh() {
    heroService->ReadyNewSkill();
    const bool any = showPoints() > 0;
    icon->sprite = any ? hasSkill : noSkill;
    any ? effect->TurnON() : effect->Hide();
}

void WduSkillButton2::fields(rec::Fields& v) {
    WduSkillButton::fields(v);
    v("effect", effect)("icon", icon)("hasSkill", hasSkill)("noSkill", noSkill);
}

// --- Village

void WduUnlockButton::listen(WdEventBus& bus) {
    bus.onUnlockPointUpdate.Add(this, &WduUnlockButton::Refresh);
    bus.onAreaStart.Add(this, &WduUnlockButton::OnAreaStart);
    bus.onActionHistory.Add(this, &WduUnlockButton::OnActionHistory);
}

void WduUnlockButton::Refresh() {
    // WduNavVillage::OnButtonB asks this flag. The button listens to the action history, so a new
    // entry there updates it.
    canUnlock = historyService->HasActionHistory(WdActionHistoryType::GuideBook2);
    node().setActive(canUnlock);
    const WdPlayerEntity& player = *world->player();
    // Points alone give no mark: with 12 unlocks in the rules and all 12 taken, 3 points left over
    // change nothing.
    alertIcon->setActive(player.unlocked.size() < ruleService->unlocks.size() &&
                         player.remainUnlockPoint > 0);
}

void WduUnlockButton::fields(rec::Fields& v) { v("alertIcon", alertIcon); }

// Materials, new buildings and unlocks each touch one of the conditions in canBuildSomething.
void WduBuildButton::listen(WdEventBus& bus) {
    bus.onAreaStart.Add(this, &WduBuildButton::OnAreaStart);
    bus.onMaterialUpdate.Add(this, &WduBuildButton::Refresh);
    bus.onBuildingBorn.Add(this, &WduBuildButton::OnBuilding);
    bus.onUnlock.Add(this, &WduBuildButton::OnUnlock);
}

void WduBuildButton::Refresh() {
    node().setActive(world->player()->IsUnlockedInScenario(1));
    alertIcon->setActive(canBuildSomething());
}

// One building is enough that is unlocked, affordable and below its limit. With a maxBuild of 2
// and two of them standing, it doesn't count.
bool WduBuildButton::canBuildSomething() const {
    for (const auto& [code, rule] : ruleService->buildings)
        if (world->player()->IsUnlockedInScenario(code) && materialService->HasEnough(rule->recipe) &&
            int(buildingService->GetBuildingsByCode(code).size()) < rule->maxBuild)
            return true;
    return false;
}

void WduBuildButton::fields(rec::Fields& v) { v("alertIcon", alertIcon); }

void WduDeckButton::listen(WdEventBus& bus) { bus.onMaterialUpdate.Add(this, &WduDeckButton::Refresh); }

void WduDeckButton::Refresh() {
    const Ref<WdMaterialEntity> boards = materialService->GetAtChest(WdMaterialService::duckboard);
    // The chest may have no entry for boards at all. Whether the node is active is also what
    // CanBuild answers.
    node().setActive(boards && boards->amount > 0);
}
