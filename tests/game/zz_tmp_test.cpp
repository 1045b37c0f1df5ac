/*
 * Plays story scenes and the ending by itself and takes pictures on the way. TmpTest enters a
 * world, adds a pet, then visits chosen floors, playing the scene on arrival, killing the enemies
 * and playing what follows. Its play method is the driver: it confirms finished texts and lets
 * frames pass until the story is quiet. The bool parameter runs each suite twice, once resized to
 * 1280 by 720.
 */
#include <cstdlib>
#include "tests/game/WorldTest.hpp"
#include "game/story/WdScriptPresenter.hpp"
#include "game/story/WduMonologue.hpp"
#include "game/story/WduTalkBox.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdPetService.hpp"
#include "game/units/WdPet.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/area/WdArea.hpp"
#include "game/units/WdHero.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "game/area/WdAreaService.hpp"
struct TmpTest : WorldTest, testing::WithParamInterface<bool> {
    // Set in the constructor, so it already holds when SetUp runs.
    TmpTest() { scenes = true; }
    // Runs on across calls of play; starting at 1000 keeps the picture names in the order taken.
    int n = 1000;
    WdScriptPresenter& story() const { return *cast<WdScriptPresenter>(presenters().scripts()); }
    // Ends after 3 seconds of game time with nothing playing, or after the given most. A pass
    // handles one thing: a pop-up, a finished talk, a finished monologue, or a plain frame.
    void play(float most = 60) {
        double end = Time::now + most;
        for (double quiet = Time::now; Time::now < end && Time::now < quiet + 3;) {
            const auto& talks = story()._talkBoxPooler->talkBoxes;
            if (presenters().ui()->popups->GetTop()) {
                // During this script a pop-up on top ends the play and is left open.
                if (story().script->profile->name == "Script126") return;
                // Closing takes 2 seconds, so quiet is set anew; otherwise they would count
                // towards the 3 that end the play.
                seconds(1); press(Key::Escape); seconds(0.5f); press(PadButton::A); seconds(0.5f); quiet = Time::now; continue; }
            if (story().isPlaying()) quiet = Time::now;
            if (!talks.empty() && talks[0]->isDone() && !talks[0]->read) {
                seconds(0.8f);
                picture(str(n++, '.', story().script->profile->name)); press(PadButton::A); }
            else if (story()._monologueBox->isPlaying && story()._monologueBox->isDone && !story()._monologueBox->read) {
                seconds(0.8f);
                picture(str(n++, '.', story().script->profile->name)); press(PadButton::A); }
            else Engine::frame(0.05f);
        }
    }
};
TEST_P(TmpTest, Scenes) {
    if (GetParam()) resize(1280, 720);
    openWorld();
    play();
    AutoWired<WdPetService> pets;
    auto pet = make<WdPet>(pets->NewPet(1, hero().code(), 1, hero().pos()));
    pet->Boot(world());
    hero().entity->AddPet(pet->no());
    world().AddPet(pet);
    AutoWired<WdHistoryService>()->AddClearHistory(WdAreaKey::Build(4, 8));
    const char* only = std::getenv("ONLY");
    for (auto [act, level] : {std::pair{1, 5}, {2, 6}, {3, 6}, {4, 7}, {4, 8}}) {
        // ONLY holds act times ten plus level: 47 plays act 4, level 7 alone.
        if (only && std::atoi(only) != act * 10 + level) continue;
        enter(act, level);
        play();
        // as after a fight
        hero().SetPosition(hero().pos() + WdVec{2, act == 4 && level == 8 ? 3.f : -3.f});
        seconds(2);
        // Loops over a copy, so the loop stays valid if a kill takes entries out of the area's
        // map.
        for (const auto& [no, enemy] : std::map(world().area->enemies)) enemy->Kill();
        seconds(2.5f);
        play();
    }
}
INSTANTIATE_TEST_SUITE_P(S, TmpTest, testing::Bool());
#include "game/story/WduEndingPopup.hpp"
struct EndTest : WorldTest, testing::WithParamInterface<bool> {};
TEST_P(EndTest, Pictures) {
    if (GetParam()) resize(1280, 720);
    openTest();
    openArea(WdAreaKey::village);
    seconds(1);
    presenters().ui()->popups->OpenPopup(WduPopupType::Ending);
    // Pictures 6 to 14 are a quarter second apart, the others a full second: 46 pictures take
    // 39.25 seconds, the 36 of SHORT 29.25.
    for (int i = 0; i < (std::getenv("SHORT") ? 36 : 46); ++i) { seconds(i > 5 && i < 15 ? 0.25f : 1); picture(str(1000 + i, ".e")); }
    presenters().ui()->popups->HideAll();
    seconds(2);
}
INSTANTIATE_TEST_SUITE_P(E, EndTest, testing::Bool());
