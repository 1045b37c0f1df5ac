/*
 * Lets a chosen hero, with skills, helpers and pet, fight waves of chosen enemies in one fixed
 * area. The command line fills a fight, onStart takes it over, and a routine opens the world and
 * waits until the hero stands in it. From then on onFrame reads the buttons that change the fight
 * on the panel, and brings a new wave whenever nobody is left. Changes to the hero's side take
 * effect at once; changes to the enemies first clear the ring, and the next wave follows the new
 * choice.
 */
#include "game/scenery/WdProvingGround.hpp"

#include <sstream>

#include "engine/input/Input.hpp"
#include "engine/scene/Scenes.hpp"
#include "engine/ui/Text.hpp"
#include "game/app/App.hpp"
#include "game/area/WdArea.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/scenery/WdTrial.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdEnemyService.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdPet.hpp"
#include "game/units/WdPetService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/World.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdProvingGround);

static constexpr WdAreaKey ring{99, 1};

void WdProvingGround::fields(rec::Fields& v) { v("panel", panel); }

// --- Words of the command line

/// Reads "12:5,101" into pairs; the second number may be left out.
static bool readPairs(const std::string& text, char sign, const std::function<void(int, int)>& take) {
    std::istringstream words(text);
    for (std::string word; std::getline(words, word, ',');) {
        int first = 0, second = 1, end = 0;
        const std::string both = str("%d", sign, "%d%n");
        // For "12" the pair fails after the first number, second keeps its 1, and the plain read
        // sets end to 2. For "12:" it stops at 2 of 3 characters, so the word is refused, as is
        // "12:5x". Comparing end with the length catches whatever is left over.
        const bool isPair = std::sscanf(word.c_str(), both.c_str(), &first, &second, &end) == 2;
        if (!isPair) std::sscanf(word.c_str(), "%d%n", &first, &end);
        if (end != int(word.size()) || first < 1 || second < 1 || second > 300) return false;
        take(first, second);
    }
    // An empty text has no words and would otherwise pass. Pairs that came before a bad word have
    // already been taken.
    return !text.empty();
}

std::string WdProvingGround::Fight::Read(const std::string& option, const std::string& value) {
    bool isGood = true;
    if (option == "skill") {
        isGood = readPairs(value, ':', [&](int code, int level) { skills.push_back({code, level}); });
    } else if (option == "enemy") {
        isGood = readPairs(value, 'x', [&](int code, int count) { enemies.push_back({code, count}); });
    } else if (option == "helper") {
        isGood = readPairs(value, ':', [&](int code, int) { helpers.push_back(code); });
    } else {
        // Of several codes the last one stays; a second number is read but not used.
        isGood = readPairs(value, ':', [&](int code, int) { (option == "hero" ? hero : pet) = code; });
    }
    return isGood ? "" : "Codes are written like --hero=12 --skill=12:5,101:3 --enemy=105x6,190.";
}

// --- Start

void WdProvingGround::onStart() {
    if (!wish) return;
    // The wish is emptied as it is taken, so a later start finds none and does nothing.
    fight = *std::exchange(wish, {});
    run(open());
}

Routine<> WdProvingGround::open() {
    AutoWired<WorldService> worldService;
    while (!App::ready) co_await nextFrame();
    // The scripts and the world have to be replaced before the world scene loads and starts with
    // them.
    WdTrial::ForgetScenes();
    WdTrial::ReadyWorld({.key = ring, .hour = 12});
    Scenes::load("World", LoadMode::Beside);
    // The hero alone isn't enough: what follows needs his actor on the stage as well.
    while (!worldService->world || !worldService->world->hero || !worldService->world->hero->actor)
        co_await nextFrame();
    // The area's own inhabitants go first, so that the waves consist of the chosen enemies only.
    for (const auto& [no, enemy] : WdArea::Units<WdEnemy>(worldService->world->area->enemies)) enemy->Kill();
    co_await seconds(1);
    Begin();
}

void WdProvingGround::Begin() {
    AutoWired<RuleService> rules;
    // A hero without skills gets the skill of his own code: --hero=12 alone becomes 12:1, and with
    // no hero at all it is 1:1.
    if (fight.skills.empty()) fight.skills = {{fight.hero ? fight.hero : 1, 1}};
    if (fight.enemies.empty()) fight.enemies = {{100, 3}};
    // Unknown codes are logged and dropped, which may empty a list. The panel then stays
    // unwritten, and choose() fills the list again before it uses the first entry.
    std::erase_if(fight.skills, [&](WdSkillKey key) {
        const bool isUnknown = !rules->GetSkill(key);
        if (isUnknown) log::error("There is no skill " + key.ToString() + ".");
        return isUnknown;
    });
    std::erase_if(fight.enemies, [&](Fight::Group group) {
        const bool isUnknown = !rules->enemies.contains(group.code);
        if (isUnknown) log::error(str("There is no enemy ", group.code, "."));
        return isUnknown;
    });
    BringHero(*AutoWired<WorldService>()->world, fight);
    clearEnemies();
    // The buttons that choose here open popups in the ring.
    WdInputEvent& input = *AutoWired<WorldService>()->presenters->heroPresenter()->inputEvent;
    input.onButtonB.Clear();
    input.onButtonX.Clear();
    isReady = true;
    show();
}

// --- Who is there

void WdProvingGround::BringHero(World& world, const Fight& fight) {
    AutoWired<WdHeroService> heroes;
    AutoWired<WdPetService> pets;
    AutoWired<RuleService> rules;
    // Without a hero the first skill decides: --skill=12:5 brings hero 12 if there is one,
    // otherwise hero 1.
    int code = fight.hero;
    if (code == 0)
        code = !fight.skills.empty() && rules->hero.contains(fight.skills[0].code) ? fight.skills[0].code : 1;
    if (!rules->hero.contains(code)) return log::error(str("There is no hero ", code, "."));

    // The cast plays by the rules of the party, where skills evolve.
    world.entity->type = code == 1 && fight.helpers.empty() ? WorldType::Scenario : WorldType::Party;
    // Changes the hero only if he is another one. The reference below is taken afterwards, since
    // world.hero may then be a different object.
    if (world.hero->code() != code) world.ChangeHero(code);
    WdHero& hero = *world.hero;
    if (hero.entity->equips.empty()) heroes->EquipStartingItem(*hero.entity);
    hero.entity->skills = fight.skills;
    // A party hero needs the skill of his own code. Hero 12 with 101:3 gets 12:1 in front of it;
    // the fight's own list stays as chosen.
    if (world.type() == WorldType::Party && !hero.entity->GetSkill(code))
        hero.entity->skills.insert(hero.entity->skills.begin(), {code, 1});
    // This runs again with each choice on the panel; helpers who are already there must not come
    // twice.
    for (int helper : fight.helpers)
        if (!world.GetHero(helper)) world.AddHelper(helper, hero.pos());
    heroes->RefreshHeroStats();
    hero.RefreshSkills();
    for (WdSkillKey key : fight.skills) world.eventBus->onSkillUpdated.Fire(key);
    // Comes after the stats are refreshed, so that he recovers to the new values and not to the
    // old ones.
    hero.stats()->RecoverAll();

    // Goes through a copy, because a pet that dies may leave world.pets during the loop. The old
    // pets go even if no new one is chosen.
    for (const Ref<WdPet>& pet : std::vector(world.pets)) pet->Kill();
    if (fight.pet == 0) return;
    const Ref<WdPetEntity> record = pets->NewPet(fight.pet, code, 1, hero.pos() + WdVec(0, 0.5f));
    record->ttl = 3600;  // some stay only for a while
    auto pet = make<WdPet>(record);
    pet->Boot(world);
    world.AddPet(pet);
}

Ref<WdEnemy> WdProvingGround::Put(World& world, int code, WdVec pos, bool boss) {
    AutoWired<WdEnemyService> service;
    auto enemy = make<WdEnemy>(service->NewEnemy(world.area->key(), code, 1, 0, pos, boss));
    enemy->playBirth = false;
    enemy->Boot(world);
    world.area->AddEnemy(enemy, true);
    return enemy;
}

/// In rings around the middle of the place.
void WdProvingGround::bringEnemies() {
    World& world = *AutoWired<WorldService>()->world;
    // Needs a map with at least one room; the last one is the place of the fight.
    const WdVec middle = world.area->bp().rooms.back()->rect.center();
    // Counts on across the groups: after three of the first group, the second begins at 3 and
    // doesn't land on top of them.
    int number = 0;
    for (const Fight::Group& group : fight.enemies) {
        for (int i = 0; i < group.count; ++i, ++number) {
            // Each has the same room, as the seeds of a sunflower.
            const float angle = float(number) * 2.39996f, far = 0.9f * std::sqrt(float(number));
            // Number 0 stands in the middle, number 4 at 0.9 * 2 = 1.8 from it, number 100 at 9.
            // Those after it stay on that circle, however many come.
            Put(world, group.code, middle + WdVec(std::cos(angle), std::sin(angle)) * std::min(far, 9.f));
        }
    }
}

void WdProvingGround::clearEnemies() {
    // Only leaves a note: onFrame does the killing, and brings the next wave once the pause has
    // run out.
    isClearing = true;
    pause = 1;
}

// --- Panel

void WdProvingGround::onFrame() {
    if (!isReady) return;
    if (Input::wentDown(PadButton::B)) {
        line = (line + 1) % lines;
        show();
    }
    if (Input::wentDown(PadButton::X)) choose(Input::shiftHeld() ? -1 : 1);

    World& world = *AutoWired<WorldService>()->world;
    // Outside the gym nobody is killed and no wave comes, though the panel still answers.
    if (!world.area || !world.area->key().IsGym()) return;
    bool isAnyoneLeft = false;
    for (const auto& [no, enemy] : WdArea::Units<WdEnemy>(world.area->enemies)) {
        if (enemy->IsDead()) continue;
        // Set even for one that is killed in this very frame, so the pause begins in a later frame
        // at the earliest.
        isAnyoneLeft = true;
        if (isClearing) enemy->Kill();
    }
    // The pause runs only while the ring is empty, whether the enemies were cleared or beaten.
    // With no group chosen there is nothing to bring.
    if (isAnyoneLeft || fight.enemies.empty()) return;
    pause -= Time::dt;
    if (pause > 0) return;
    pause = 1;
    // Has to be off before the new wave arrives, or the next frame would kill it.
    isClearing = false;
    bringEnemies();
}

/// The next one after `now`, in a circle.
static int next(const std::vector<int>& codes, int now, int step) {
    const auto found = std::ranges::find(codes, now);
    // A code that isn't in the list counts as place -1, so a step forward leads to the first one.
    // Of five codes, place 4 and step 1 give (4 + 1 + 5) % 5 = 0. An empty list returns `now`.
    const int count = int(codes.size()), place = found == codes.end() ? -1 : int(found - codes.begin());
    return count == 0 ? now : codes[size_t((place + step + count) % count)];
}

void WdProvingGround::choose(int step) {
    AutoWired<RuleService> rules;
    auto skillsOf = [&](WdSkillCategory category) {
        std::vector<int> codes;
        // The first skill of a set speaks for all its levels; a set without any must not occur
        // here.
        for (const auto& [code, set] : rules->skills)
            if (set->skills.begin()->second->category == category) codes.push_back(code);
        return codes;
    };
    // Begin may have dropped every entry as unknown, and the references below need a first one.
    if (fight.skills.empty()) fight.skills = {{1, 1}};
    if (fight.enemies.empty()) fight.enemies = {{100, 3}};
    WdSkillKey& weapon = fight.skills[0];
    Fight::Group& group = fight.enemies[0];
    switch (line) {
        case Skill:
            weapon = {next(skillsOf(WdSkillCategory::Hero), weapon.code, step), 1};
            // With 0, BringHero picks the hero who fits the new weapon; a code from the command
            // line would hold the old one.
            fight.hero = 0;
            break;
        case Level:
            // Levels start at 1, so the circle is counted from 0 and shifted back. With a maximum
            // of 5, level 5 and step 1 give (4 + 1 + 5) % 5 + 1 = 1, and level 1 and step -1 give
            // 5.
            weapon.level = (weapon.level - 1 + step + rules->skills.at(weapon.code)->maxLevel) %
                               rules->skills.at(weapon.code)->maxLevel +
                           1;
            break;
        case Support: {
            std::vector<int> codes = skillsOf(WdSkillCategory::Support);
            // 0 stands for no support and takes its turn in the circle like a code.
            codes.insert(codes.begin(), 0);
            const int code = next(codes, fight.skills.size() > 1 ? fight.skills[1].code : 0, step);
            // Everything but the weapon goes, including further skills from the command line; the
            // support comes at its highest level.
            fight.skills.resize(1);
            if (code != 0) fight.skills.push_back({code, rules->skills.at(code)->maxLevel});
            break;
        }
        case Pet:
            // 0 is no pet, followed by 1 to 3; a step back from 0 gives 3.
            fight.pet = (fight.pet + step + 4) % 4;
            break;
        case Enemy: {
            std::vector<int> codes;
            for (const auto& [code, row] : rules->enemies) codes.push_back(code);
            // One group remains, with the count of the first; further groups from the command line
            // are dropped.
            fight.enemies = {{next(codes, group.code, step), group.count}};
            break;
        }
        case Count:
            // Goes up by one to 10, then by tens: 9, 10, 20 and so on to 50, where 50 % 50 + 10
            // starts again at 10.
            fight.enemies = {{group.code, group.count % 50 + (group.count < 10 ? 1 : 10)}};
            break;
    }
    // Relies on the order of the lines: those before Enemy concern the hero's side, Enemy and
    // those after it the wave.
    line < Enemy ? BringHero(*AutoWired<WorldService>()->world, fight) : clearEnemies();
    show();
}

void WdProvingGround::show() {
    AutoWired<StringBundleService> sb;
    AutoWired<RuleService> rules;
    if (!panel || fight.skills.empty() || fight.enemies.empty()) return;
    const WdSkillKey weapon = fight.skills[0];
    auto nameOf = [&](int code) { return str(code, ' ', sb->Get(str("skill2.name.", code))); };
    // The order must match the values that choose() switches on, because the same index marks the
    // chosen line.
    const std::string texts[lines] = {
        nameOf(weapon.code),
        str("Level ", weapon.level, " of ", rules->skills.at(weapon.code)->maxLevel),
        fight.skills.size() > 1 ? nameOf(fight.skills[1].code) : "No support",
        fight.pet ? sb->Get(str("pet.", fight.pet, ".name")) : "No pet",
        str(fight.enemies[0].code, ' ', sb->Get(str("enemy.", fight.enemies[0].code, ".name"))),
        str("x ", fight.enemies[0].count),
    };
    panel->text.clear();
    for (int i = 0; i < lines; ++i) panel->text += (i == line ? "> " : "   ") + texts[i] + '\n';
}
