// What all lists of popups do alike, whoever moves them.
#include "game/units/WdMaterialService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdHistory.hpp"
#include "game/worldui/WduList.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

// Runs the same test once for each popup type named at the bottom. SetUp fills what these popups
// show, so that their lists are long enough to scroll past the 50 and 100 units asked for below.
class ListTest : public WorldTest, public testing::WithParamInterface<WduPopupType> {
  protected:
    WduList* list = nullptr;

    void SetUp() override {
        WorldTest::SetUp();
        openTest();
        openArea(WdAreaKey::village);
        const AutoWired<RuleService> rules;
        int codes = 0;
        // The count is raised before it is compared, so the first 79 materials go into the chest,
        // nine of each.
        for (const auto& [code, rule] : rules->materials)
            if (++codes < 80) BeanContainer::GetBean<WdMaterialService>()->AddToChest(code, 9, true);
        for (int no = 50; no < 65; ++no) {
            auto game = make<WdPlaySummaryDAO>();
            game->no = no;
            AutoWired<WdPlaySummaryRepository>()->Create(game);
        }
        WduPopups& popups = *presenters().ui()->popups;
        popups.OpenPopup(GetParam());
        seconds(1);
        // A popup may hold lists without a scrollRect; the first one that has it is put to the
        // test.
        for (WduList* each : popups.GetPopup<PopupBase>(GetParam())->node().allInChildren<WduList>())
            if (each->scrollRect && !list) list = each;
        ASSERT_TRUE(list);
    }
    float place() const { return list->content->anchoredPosition().y; }
    Rect view() const { return list->scrollRect->view().worldBounds(); }
};

TEST_P(ListTest, FollowsThePadAndObeysTheFinger) {
    for (int row = 0; row < 12; ++row) {
        UiFocus::move(UiFocus::Direction::Down);
        seconds(0.3f);
        const Rect focused = UiFocus::get()->get<UiRect>()->worldBounds();
        EXPECT_GE(focused.y, view().y - 1) << row;
        EXPECT_LE(focused.max().y, view().max().y + 1) << row;
    }
    EXPECT_GT(place(), 50);

    // A flick while it still follows a key, begun between two rows
    UiFocus::move(UiFocus::Direction::Down);
    list->ToStart();
    frames();
    const auto& rows = list->content->node().children();
    // y is the lower edge of a rect, so this lies two units below the first row.
    const float gap = rows.at(0)->get<UiRect>()->worldBounds().y - 2;
    UiFocus::move(UiFocus::Direction::Up);
    frames(2);
    drag({view().center().x, gap}, {view().center().x, gap + 200}, 0.1f);
    const float flicked = place();
    EXPECT_GT(flicked, 100);
    seconds(0.5f);
    // The speed of the drag may carry the list further, but the focus it was following must not
    // pull it back.
    EXPECT_GE(place(), flicked);

    list->ToStart();
    // The pointer has to be over the list first, or the wheel would not be turned above it.
    Input::movePointer({view().center().x, view().center().y});
    Input::roll({0, -1});
    frames(2);
    EXPECT_GT(place(), 50);
}

INSTANTIATE_TEST_SUITE_P(, ListTest,
                         testing::Values(WduPopupType::Chest, WduPopupType::Gym, WduPopupType::Credit,
                                         WduPopupType::GameHistory),
                         [](const auto& test) { return std::string(rec::enumName(test.param)); });
