// The player of scripts: what is said, asked and answered.
#include "engine/core/Random.hpp"
#include "engine/net/Desktop.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdCamEvo.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/story/WdScriptPresenter.hpp"
#include "game/story/WduMonologue.hpp"
#include "game/story/WduTalkBox.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdNpc.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

// Ties each block type to the coroutine that plays it. PlayTalk has two overloads, and the one
// taking a Ref<WdScTalk> is meant here.
void WdScriptPresenter::handleTalks() {
    handle<WdScTalk>(&WdScriptPresenter::PlayTalk);
    handle<WdScSeqTalk>(&WdScriptPresenter::PlaySeqTalk);
    handle<WdScMenuTalk>(&WdScriptPresenter::PlayMenuTalk);
    handle<WdScMenu>(&WdScriptPresenter::PlayMenu);
    handle<WdScMenuPopup>(&WdScriptPresenter::PlayMenuPopup);
    handle<WdScMonologue>(&WdScriptPresenter::PlayMonologue);
}

// --- One balloon, one monologue

Routine<> WdScriptPresenter::PlaySimpleTalk(Ref<WdUnit> unit, std::string text) {
    constexpr float lettersPerSecond = 30;
    // Once the script is broken off, each further balloon ends here before a box is taken from the
    // pool, so PlaySeqTalk runs through its remaining lines without showing them.
    if (brokenOff) co_return;
    const Ref<WduTalkBox> talkBox = _talkBoxPooler->GetTalkBalloon();
    talkBox->node().setLocalPosition({});
    const Ref<WdAreaPresenter> view = worldService->presenters->areaPresenter();
    // On a stage the unit is shown there and the world camera stays untouched, so nothing has to
    // be put back afterwards.
    if (!stage.empty()) {
        show(unit, 0.5f);
        co_return co_await talkBox->Play(unit, GetTalkerName(*unit), text, lettersPerSecond);
    }
    // Kept for the comparison after the talk, since the world may have moved to another area while
    // the balloon stood.
    const Ref<WdArea> area = world->area;
    // The zoom goes to 1.02 times the view's own value for the length of the talk, so 5 becomes
    // 5.1.
    mainCam().Zoom(EaseType::easeInOutQuad, 0.3f, view->currentZoom() * 1.02f);
    // SetTarget hands back the targets it replaces; they are needed to undo the move once the line
    // is spoken.
    const WdCamera::Targets before = mainCam().SetTarget(unit, 0.5f);
    co_await talkBox->Play(unit, GetTalkerName(*unit), text, lettersPerSecond);
    if (world->area != area) co_return;  // a new area has a view of its own
    // Asks the view again instead of using a saved number, so a zoom that changed during the talk
    // is respected.
    mainCam().Zoom(EaseType::easeInOutQuad, 0.3f, view->currentZoom());
    mainCam().SetTargets(before, 0.5f);
}

// Unlike the overload for blocks, which speaks at once, this one queues in talkAlone until nothing
// else plays.
Routine<> WdScriptPresenter::PlayTalk(Ref<WdUnit> unit, std::string text) {
    co_await run(talkAlone(unit, text));
}

Routine<> WdScriptPresenter::talkAlone(Ref<WdUnit> unit, std::string text) {
    // Taken before the wait: a line asked for in one area is dropped if the world has changed to
    // another by the time its turn comes.
    const Ref<WdArea> area = world->area;
    // One after the other, and after a scene
    while (isPlaying() || mainCam().evo->isPlaying) co_await nextFrame();
    if (world->area != area) co_return;
    // Both guards are made after the wait and the area check, so a line that is still queued or
    // dropped hides nothing. As locals of the coroutine they last through the co_await below and
    // end with the talk.
    const Playing now(*this);
    const HudHider hider(ui().dashboard, "Talk", 0);
    co_await PlaySimpleTalk(unit, text);
}

// Starts the monologue and returns at once. The twin below comes back only when it has ended or
// was dropped.
void WdScriptPresenter::PlaySimpleMonolog(std::string text) { run(monologueAlone(text)); }

Routine<> WdScriptPresenter::PlaySimpleMonologWait(std::string text) { co_await run(monologueAlone(text)); }

/// Holds nobody up: the player goes on as he likes. It goes by itself, or when a scene or popup comes.
Routine<> WdScriptPresenter::monologueAlone(std::string text) {
    const Ref<WdArea> area = world->area;
    // Used twice: before the start it delays the monologue, and while the text stands it cuts it
    // short.
    const auto isBusy = [this] { return isPlaying() || App::mainUI->HasPopup(); };
    while (isBusy() || hasMonologue()) co_await nextFrame();  // nobody is interrupted
    if (world->area != area) co_return;
    // Started as a routine of its own instead of being awaited, so that this one can look at
    // isBusy each frame.
    Handle<> word = run(showMonologue(text));
    while (word.running() && !isBusy()) co_await nextFrame();
    if (word.running()) _monologueBox->Close();  // else the next one may stand there already
    // Lets showMonologue reach its end, so onMonologueDone has been fired before a caller of
    // PlaySimpleMonologWait goes on.
    co_await word;
}

// Puts the start and done events around the box. Monologues from a script block go to the box
// directly and fire neither.
Routine<> WdScriptPresenter::showMonologue(std::string text) {
    world->eventBus->onMonologueStart.Fire();
    co_await _monologueBox->Play(text, 60, false);
    world->eventBus->onMonologueDone.Fire();
}

// --- Texts

std::string WdScriptPresenter::GetTalkerName(const WdUnit& unit) {
    // The place of the code differs by type: an Npc "abc" is looked up as "npc.abc.name", a Hero
    // "abc" as "hero.name.abc".
    switch (unit.type()) {
        case WdUnitType::Npc:
            return sb->Get(str("npc.", unit.code(), ".name"));
        case WdUnitType::Hero:
            return sb->Get(str("hero.name.", unit.code()));
        case WdUnitType::Object:
            return sb->Get(str("object.name.", unit.code()));
        case WdUnitType::Enemy:
            return sb->Get(str("enemy.name.", unit.code()));
        case WdUnitType::Pet:
            return sb->Get(str("pet.name.", unit.code()));
        default:
            // The talk goes on all the same, with an empty name.
            log::error(str("Not supported: ", rec::enumName(unit.type())));
            return {};
    }
}

// Random gives the text of one key; any other sequence joins them all, a line each. Texts "Hi" and
// "Bye" become "Hi\nBye\n", and Trim takes off the last break. Random needs at least one key, as
// at() throws on an empty list, while the joined form then gives an empty text.
std::string WdScriptPresenter::textOf(ScriptSequence sequence, const std::vector<std::string>& keys) {
    if (sequence == ScriptSequence::Random)
        return sb->Get(keys.at(size_t(Random::range(0, int(keys.size())))));
    std::string text;
    for (const std::string& key : keys) text += sb->Get(key) + '\n';
    return StringUtil::Trim(text);
}

// Builds the text, then fills its placeholders. The hero's name is filled in for every talker, the
// material and amount only if the unit is an Npc with a quest whose rule is of type Material.
// Otherwise those two stay in the text as written.
std::string WdScriptPresenter::GetTalkMessage(WdUnitKey unitKey, ScriptSequence sequence,
                                              const std::vector<std::string>& messages) {
    std::string text = textOf(sequence, messages);
    // Replaces every occurrence and goes on behind the inserted value, so a value that contains
    // the placeholder itself can't cause an endless loop. With "12" for "{amount} of {amount}" the
    // first is replaced at 0, the search resumes at 2 and finds the second at 6.
    auto fill = [&text](std::string_view name, const std::string& value) {
        for (size_t at = 0; (at = text.find(name, at)) != std::string::npos; at += value.size())
            text.replace(at, name.size(), value);
    };
    fill("{hero.name}", world->hero->GetName());
    const Ref<WdNpc> npc = WdUnitUtil::ToNpc(FindTargetUnit(unitKey));
    if (!npc || !npc->quest) return text;
    const Ref<RuleQuest> quest = ruleService->quests.find(npc->quest->code);
    if (!quest || quest->type != WdQuestReqType::Material) return text;
    // For a Material quest v1 holds the code of the material and v2 the amount, already as text.
    fill("{mat.name}", sb->Get("mat.name." + quest->v1));
    fill("{amount}", quest->v2);
    return text;
}

// --- Blocks

Routine<> WdScriptPresenter::PlayTalk(Ref<WdScTalk> block) {
    // Without a unit the block ends with nothing said.
    if (const Ref<WdUnit> unit = target(block->talker, "can not found talker: "))
        co_await PlaySimpleTalk(unit, GetTalkMessage(block->talker, block->sequence, block->messages));
}

Routine<> WdScriptPresenter::PlaySeqTalk(Ref<WdScSeqTalk> block) {
    // Held in a local, so the loop keeps its talkers even if script refers to something else after
    // a wait.
    const Ref<WdScriptProfile> profile = script->profile;
    for (const WdScSeqTalkData& line : block->messages) {
        // The number of a line is an index into the profile's talkers, counted from 0; at() throws
        // if it lies outside.
        const WdUnitKey talker = profile->talkers.at(size_t(line.no));
        // Looked up for each line, as the talker may change and a unit may be gone after the wait
        // before. A missing one ends the whole sequence, not just its own line.
        const Ref<WdUnit> unit = target(talker, "can not found talker: ");
        if (!unit) co_return;
        co_await PlaySimpleTalk(unit, GetTalkMessage(talker, ScriptSequence::Sequential, {line.message}));
    }
}

// Waits for a monologue that is still up, then holds the script until its own is over, unlike
// monologueAlone, which gives way to a scene.
Routine<> WdScriptPresenter::PlayMonologue(Ref<WdScMonologue> block) {
    while (hasMonologue()) co_await nextFrame();
    co_await _monologueBox->Play(textOf(block->sequence, block->messages), 60);
}

// Gives back the no of the chosen entry, which need not be its position in the list, or nothing if
// there were no entries or the popup ended without a choice.
Routine<std::optional<int>> WdScriptPresenter::choose(std::vector<WduInteractiveMenu::Menu> menus,
                                                      size_t focus) {
    if (menus.empty()) {
        log::error("a menu without entries");
        co_return std::nullopt;
    }
    // Shared with the callback, which then stays valid even if the popup keeps it longer than this
    // coroutine lives.
    const auto chosen = std::make_shared<std::optional<int>>();
    const WduInteractiveMenu::MenuSet set{std::move(menus), [chosen](int no) { *chosen = no; }, focus};
    co_await ui().popups->OpenPopupWait(WduPopupType::InteractiveMenu, set);
    co_return *chosen;
}

Routine<> WdScriptPresenter::openPopup(WduPopupType type) {
    co_await ui().popups->OpenPopupWait(type, {});
    co_await seconds(0.25);
}

Routine<> WdScriptPresenter::PlayMenuTalk(Ref<WdScMenuTalk> block) {
    // Also the number of the closing entry: with 3 items the talks are 0 to 2 and "done" is 3.
    const int count = int(block->menus.size());
    std::vector<WduInteractiveMenu::Menu> menus;
    for (const WdScMenuItem& item : block->menus) menus.push_back({int(menus.size()), sb->Get(item.menu)});
    if (block->recursive) menus.push_back({count, sb->Get("talk.menu.done")});
    do {
        // Focuses the first entry not yet visited. Of 3 items with 0 visited that is 1; after all
        // three it is the closing entry, which is never marked because choosing it returns first.
        const auto next = std::ranges::find(menus, false, &WduInteractiveMenu::Menu::visited);
        const std::optional<int> chosen = co_await choose(menus, size_t(next - menus.begin()));
        if (!chosen || *chosen == count) co_return;
        const Ref<WdUnit> unit = target(block->talker, "can not found talker: ");
        if (!unit) co_return;
        menus[size_t(*chosen)].visited = true;
        // This text comes straight from the bundle, without the placeholders that GetTalkMessage
        // fills.
        co_await PlaySimpleTalk(unit, sb->Get(block->menus[size_t(*chosen)].talk));
    } while (block->recursive);
}

bool WdScriptPresenter::isShown(const WdScMenuInfo& item) {
    switch (item.conditionType) {
        case WdScMenuConditionType::WorldType:
            return world->type() == parseCell<WorldType>(item.conditionValue);
        case WdScMenuConditionType::Language:
            return sb->language() == item.conditionValue;
        case WdScMenuConditionType::Standalone:
            // The value is turned round: an entry marked true is hidden, one marked false is
            // shown.
            return !parseCell<bool>(item.conditionValue);
        default:
            return true;
    }
}

Routine<> WdScriptPresenter::PlayMenu(Ref<WdScMenu> block) {
    std::vector<WduInteractiveMenu::Menu> menus;
    for (size_t i = 0; i < block->menus.size(); ++i)
        if (isShown(block->menus[i])) menus.push_back({int(i), sb->Get(block->menus[i].menu)});
    // At its exit: who only reads on doesn't begin a new game.
    const std::optional<int> chosen = co_await choose(menus, menus.size() - 1);
    // The last entry shown is the exit. Entries keep their index in block->menus: if the middle
    // one of three is hidden, the numbers are 0 and 2. If none is shown, size() - 1 wraps round,
    // but choose returns before it uses the focus, and !chosen keeps back() from being called on
    // an empty list.
    if (!chosen || *chosen == menus.back().no) co_return;
    const WdScMenuInfo& item = block->menus[size_t(*chosen)];
    // The type decides how value1 is read: as an address for URL, otherwise as the name of a
    // popup.
    if (item.type == WdScMenuActionType::URL) {
        Desktop::openAddress(item.value1);
        co_await seconds(0.25);
    } else if (const auto popup = parseCell<WduPopupType>(item.value1); popup != WduPopupType::None) {
        co_await openPopup(popup);
    }
}

Routine<> WdScriptPresenter::PlayMenuPopup(Ref<WdScMenuPopup> block) {
    std::vector<WduInteractiveMenu::Menu> menus;
    for (const WdScMenuPopupItem& item : block->menus)
        menus.push_back({int(menus.size()), sb->Get(item.menu)});
    const std::optional<int> chosen = co_await choose(menus);
    // Nothing is filtered here, so number and index agree. The last entry only leaves the menu,
    // and its popupType is not looked at.
    if (!chosen || *chosen == menus.back().no) co_return;
    const WduPopupType popup = block->menus[size_t(*chosen)].popupType;
    if (popup != WduPopupType::None) co_await openPopup(popup);
}
