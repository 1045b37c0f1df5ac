// The puzzle of the Rain Organ: its rules, its screen and its place in the story.
#include <gmock/gmock.h>

#include "engine/ui/Button.hpp"
#include "game/area/WdArea.hpp"
#include "game/online/AdsService.hpp"
#include "game/puzzle/PzTubeService.hpp"
#include "game/puzzle/PzuTubePopup.hpp"
#include "game/puzzle/WdUnitDcTubeDashboard.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdObject.hpp"
#include "game/world/RuleStoryRows.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/worldui/WduPopups.hpp"
#include "tests/game/WorldTest.hpp"

using testing::ElementsAre;

namespace {
using Pours = std::vector<std::pair<int, int>>;
// Pours that solve level 1, as pairs of source and target counted from 0. Tubes 7 and 8 are empty
// at first. The order matters: each pour counts on what the ones before it have laid bare.
const Pours solution{{0, 7}, {0, 8}, {3, 7}, {3, 0}, {5, 8}, {5, 3}, {1, 5}, {1, 8}, {2, 1}, {6, 5},
                     {6, 0}, {1, 6}, {2, 1}, {3, 2}, {0, 3}, {4, 1}, {4, 2}, {0, 4}, {4, 7}};

// Builds a level from strings, one for each tube, with the bottom colour first. Pours therefore
// take from the end of a string: "ABAB" gives away its B.
Ref<RuleTubeSet> level(const std::vector<std::string>& tubes) {
    auto set = make<RuleTubeSet>(1);
    for (const std::string& keys : tubes) {
        auto row = make<RuleTube>();
        row->level = 1;
        row->no = int(set->tubes.size());
        row->colorKeys = keys;
        row->afterRead();
        set->Add(row);
    }
    return set;
}
// Writes the board in the same letters as level reads: colour 1 becomes 'A', since '@' comes just
// before it. An empty tube is a dash.
std::string shownOn(const PzTubeBoard& board) {
    std::string text;
    for (const Ref<PzTube>& tube : board.tubes) {
        for (int color : tube->colors) text += char('@' + color);
        text += tube->colors.empty() ? "- " : " ";
    }
    return text;
}
}  // namespace

TEST(TubeBoard, PoursAreMadeAndTakenBack) {
    PzTubeBoard board;
    board.From(*level({"ABAB", "BABA", "", ""}));
    EXPECT_EQ(std::pair(board.score, board.hash), std::pair(30, 0x3333));
    auto pour = [&](const Pours& pours) {
        bool all = true;
        // Pour stands in front of the &&, so the rest of the pours are still made after one has
        // failed.
        for (auto [from, to] : pours) all = board.Pour(from, to, true) && all;
        return all;
    };
    EXPECT_FALSE(pour({{2, 0}})) << "nothing in it";
    // Step by step: B goes to tube 2, A to tube 3, then A and B once more. That leaves two in each
    // tube.
    EXPECT_TRUE(pour({{0, 2}, {1, 3}, {0, 3}, {1, 2}}));
    EXPECT_EQ(shownOn(board), "AB BA BB AA ");
    EXPECT_EQ(std::pair(board.score, board.hash), std::pair(30, 0));
    EXPECT_TRUE(board.Undo());
    EXPECT_EQ(shownOn(board), "AB BAB B AA ");
    EXPECT_EQ(std::pair(board.score, board.hash), std::pair(25, 0x213));
    // A board starts with five undos, and each one used is taken off.
    EXPECT_EQ(board.remainUndo, 4);
    // The second pour moves two at once: tube 1 is then "BABB", and all of the same colour on top
    // goes along.
    EXPECT_TRUE(pour({{0, 1}, {1, 2}}));
    EXPECT_EQ(shownOn(board), "A BA BBB AA ");
    EXPECT_FALSE(pour({{0, 2}})) << "another colour";
    EXPECT_TRUE(pour({{1, 3}, {0, 3}, {1, 2}}));
    EXPECT_EQ(shownOn(board), "- - BBBB AAAA ");
    EXPECT_EQ(board.score, 60);
    EXPECT_TRUE(board.isCleared);
    EXPECT_FALSE(pour({{2, 0}}));
    EXPECT_TRUE(board.Undo() && board.Undo());
    EXPECT_EQ(shownOn(board), "A B BBB AAA ");
    EXPECT_TRUE(board.isCleared) << "what was solved stays solved";

    board.tubes.clear();
    // The same board is used again, so the flag that outlived the undos has to be reset by hand.
    board.isCleared = false;
    board.From(*level({"ABBB", "CB", "AAAA", ""}));
    EXPECT_FALSE(board.Pour(2, 3, false)) << "done already";
    // Three B lie on top, but tube 1 has room for only two, so one stays behind.
    EXPECT_TRUE(board.Pour(0, 1, true));
    EXPECT_EQ(shownOn(board), "AB CBBB AAAA - ") << "as much as there is room for";
}

TEST(TubeBoard, TubesAreSpreadOverTheScreen) {
    PzTubeService service;
    auto places = [&](size_t count) {
        service.board = make<PzTubeBoard>();
        service.PlaceTubes(*level(std::vector<std::string>(count)));
        std::string text;
        for (const Ref<PzTube>& tube : service.board->tubes)
            text += str(std::lround(tube->pos.x), ",", std::lround(tube->pos.y), " ");
        return text;
    };
    // The gaps fit a width of 640 divided by one more than the tubes in the row: 128 for four,
    // about 107 for five, 160 for three. Seven are split into rows of four and three, each centred
    // on its own.
    EXPECT_EQ(places(4), "-192,0 -64,0 64,0 192,0 ");
    EXPECT_EQ(places(5), "-213,0 -107,0 0,0 107,0 213,0 ");
    EXPECT_EQ(places(7), "-192,150 -64,150 64,150 192,150 -160,-230 0,-230 160,-230 ");
}

class OrganTest : public WorldTest {
  protected:
    AutoWired<PzTubeService> tubes;
    AutoWired<WdMaterialService> materials;

    void open() {
        openArea(WdAreaKey::Build(0, 2));
        seconds(1);
    }
    // Sets the hero just below the gate of object 861 and touches it as the game would. What
    // follows depends on the vials in the chest, so fill it before the call.
    void touchOrgan() {
        for (const auto& [no, thing] : WdArea::Units<WdObject>(world().area->objects)) {
            if (thing->code() != 861) continue;
            hero().SetPosition(thing->gatePos() + WdVec(0, -1));
            frames(2);
            thing->OnTarget(hero());
        }
        seconds(3);
    }
    WduPopups& popups() { return *cast<WduPopups>(presenters().popups()); }
    PzuTubePopup& organ() { return *popups().GetPopup<PzuTubePopup>(WduPopupType::Tube); }
    // Opens the puzzle without the story. The board has to be there before the popup, which shows
    // what the service holds.
    void openPuzzle() {
        tubes->NewBoard(1);
        popups().OpenPopup(WduPopupType::Tube);
        seconds(2);
    }
    void tapTube(int no) { tap(place(organ().tubes.at(no)->node())); }
    // Pushes the stick and lets it go again, so that one call moves the focus by one step.
    void steer(Vec2 way) {
        Input::steer(way);
        frames(2);
        Input::steer({});
        frames(2);
    }
    void solve() {
        for (auto [from, to] : solution) {
            tapTube(from);
            tapTube(to);
            // Long enough for the water to run in before the next pair of taps.
            seconds(1.8f);
        }
    }
};

TEST_F(OrganTest, PadAndKeysDoAll) {
    open();
    openPuzzle();
    press(PadButton::Menu);
    EXPECT_EQ(popups().opened.size(), 1) << "no menu over it";
    press(PadButton::A);  // the first tube
    seconds(0.3f);
    EXPECT_EQ(organ().selected, organ().tubes.at(0));
    press(PadButton::B);  // puts it back; the next one would leave
    EXPECT_FALSE(organ().selected);
    EXPECT_TRUE(organ().isShown());
    press(PadButton::A);
    seconds(0.3f);
    // Down from tube 0 into the second row, then twice to the right, which ends at tube 7.
    for (Vec2 way : {Vec2{0, -1}, Vec2{1, 0}, Vec2{1, 0}}) steer(way);
    picture("focus");
    EXPECT_EQ(UiFocus::get(), &organ().tubes.at(7)->node());
    press(Key::Enter);
    // Checked right after the key: the board changes at once, and the water on the screen follows
    // later.
    EXPECT_EQ(tubes->board->tubes[7]->colors.size(), 1);
    seconds(1);
    steer({0, -1});
    // The step down may land on another button than Leave, which is then one step to the right.
    if (UiFocus::get()->name != "Leave") steer({1, 0});
    EXPECT_EQ(UiFocus::get()->name, "Leave");
    press(PadButton::A);
    seconds(2);
    EXPECT_TRUE(popups().opened.empty());
}

TEST_F(OrganTest, TubesAreChosenPouredAndTakenBack) {
    open();
    openPuzzle();
    picture("start");
    tapTube(3);
    seconds(0.3f);
    EXPECT_EQ(organ().selected, organ().tubes.at(3));
    picture("lifted");
    // Tube 0 has no room, so nothing is poured. The choice passes from tube 3 to tube 0 instead,
    // and a second tap on it gives it up.
    tapTube(0);  // full
    EXPECT_EQ(organ().selected, organ().tubes.at(0));
    tapTube(0);
    EXPECT_FALSE(organ().selected);
    tapTube(0);
    tapTube(7);
    EXPECT_FALSE(organ().selected);
    seconds(0.16f);
    // Tapped during the pour into this very tube. The tap is kept and only chooses the tube when
    // the water has come to rest.
    tapTube(7);
    EXPECT_FALSE(organ().selected) << "water is still running in";
    seconds(0.3f);
    picture("pouring");
    seconds(1);
    EXPECT_EQ(organ().selected, organ().tubes.at(7)) << "the tap has waited";
    EXPECT_EQ(organ().tubes.at(7)->liquids.size(), 1);
    EXPECT_EQ(organ().tubes.at(0)->liquids.size(), 3);
    tap("Undo");
    EXPECT_EQ(organ().tubes.at(0)->liquids.size(), 4);
    EXPECT_EQ(tubes->board->remainUndo, 4);
    tapTube(0);
    tapTube(7);
    seconds(1);
    // Brings back the tubes of the level and all five undos, after one of them had been used
    // above.
    tap("Reset");
    EXPECT_EQ(shownOn(*tubes->board), "CFDC EDDB AGGE FAFC CAGG BBAD EEFB - - ");
    EXPECT_EQ(tubes->board->remainUndo, 5);
    seconds(0.3f);
    tap("Leave");
    seconds(2);
    EXPECT_TRUE(popups().opened.empty());
}

TEST_F(OrganTest, NobodyIsTooQuickForTheWater) {
    open();
    openPuzzle();
    // Taken before the first tap, while all tubes stand at rest, so that the taps don't depend on
    // where a lifted tube is at that moment.
    std::vector<Vec2> places;
    for (const auto& [no, tube] : organ().tubes) places.push_back(place(tube->node()));
    for (auto [from, to] : solution)
        for (int no : {from, to}) {
            // A tap each tenth of a second is far quicker than a pour. The board is only solved if
            // the taps made meanwhile are kept and carried out in their order.
            tap(places[size_t(no)]);
            seconds(0.1f);
        }
    EXPECT_TRUE(until([&] { return tubes->board->isCleared; }));
}

TEST_F(OrganTest, SevenVialsBecomeAChord) {
    open();
    // Puts in six of the seven vials, 831 to 836. The organ must stay closed until 837 is there as
    // well.
    for (int code = 831; code < 837; ++code) materials->AddToChest(code, 1, false);
    touchOrgan();
    EXPECT_TRUE(popups().opened.empty()) << "one is missing";
    materials->AddToChest(837, 1, false);
    touchOrgan();
    picture("garden");
    ASSERT_TRUE(popups().IsOpened(WduPopupType::Tube));
    solve();
    EXPECT_TRUE(tubes->board->isCleared);
    // Solving it uses up the vials and puts 838 into the chest, before the popup is closed.
    EXPECT_FALSE(materials->GetAtChest(831));
    EXPECT_EQ(materials->GetAtChest(838)->amount, 1);
    // Leaving is refused while the closing lines are still to come. After the last one the popup
    // goes away by itself.
    organ().OnClickHide();
    seconds(1.5f);
    EXPECT_TRUE(popups().IsOpened(WduPopupType::Tube)) << "until all is said";
    picture("clear");
    for (const char* line : {"Seven colours", "The organ takes"}) {
        EXPECT_TRUE(until([&] { return shown(line); })) << line;
        seconds(2);
        press(Key::Escape);
        seconds(0.3f);
    }
    seconds(3);
    EXPECT_TRUE(popups().opened.empty());
}
