// The popups of growing, in the running game.
#include <gmock/gmock.h>

#include "engine/ui/Button.hpp"
#include "game/app/Bec.hpp"
#include "game/progression/WduSkillPopups.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

class ProgressionTest : public WorldTest {
  protected:
    void SetUp() override {
        WorldTest::SetUp();
        Bec::instance.Clear();
    }
    WduPopups& popups() const { return *presenters().ui()->popups; }
    void open(WduPopupType type, PopupParam param = {}) {
        popups().OpenPopup(type, param);
        seconds(0.5);
        ASSERT_EQ(popups().GetTopKey(), int(type));
    }
    void click(const std::string& nameOrText) {
        Bec::instance.Clear();
        tap(nameOrText);
        seconds(0.5);
    }
};

TEST_F(ProgressionTest, ASkillPointBuysWhatIsOffered) {
    openArea(WdAreaKey::Build(1, 1));
    hero().entity->skillPoint = 1;
    open(WduPopupType::NewSkill2);
    picture("skills");
    const WdSkillKey first =
        need(hero().entity->nextSkills.empty() ? nullptr : &hero().entity->nextSkills[0]);
    EXPECT_EQ(world().state, WorldState::Pause);
    press(Key::Enter);
    seconds(0.5);
    picture("one");
    EXPECT_EQ(popups().GetTopKey(), int(WduPopupType::SkillStat2));
    press(Key::Enter);
    seconds(0.5);
    picture("taken");
    EXPECT_EQ(popups().GetTopKey(), int(WduPopupType::NewSkill2));
    ASSERT_TRUE(hero().entity->GetSkill(first.code));
    EXPECT_EQ(*hero().entity->GetSkill(first.code), first);
    EXPECT_EQ(hero().entity->skillPoint, 0);
}

TEST_F(ProgressionTest, SkillTextsTellWhatALevelChanges) {
    openArea(WdAreaKey::Build(1, 1));
    auto row = [](WdSkillType type, int level, int count, float v1, float v2, float attackBoost) {
        auto rule = make<RuleSkill>();
        rule->type = type;
        rule->level = level;
        rule->maxLevel = 9;
        rule->count = count;
        rule->v1 = v1;
        rule->v2 = v2;
        rule->attackBoost = attackBoost;
        return rule;
    };
    using enum WdSkillType;
    struct Case {
        Ref<RuleSkill> from, to;
        std::string text;  // [...]: a value, {...}: its change
    } cases[] = {
        {{}, row(Bow, 1, 2, 0, 0, 0), "-At once: [2]\n"},
        {row(Bow, 2, 2, 0, 0, 20.2f), row(Bow, 3, 3, 0, 0, 19.8f), "-At once: [3]{(+1)}\n-Attack +[20%]\n"},
        {row(Bow, 2, 4, 0, 0, 0), row(Bow, 3, 3, 0, 0, 0), "-At once: [3]{(-1)}\n"},
        {row(Bone, 2, 1, 2, 0.25f, 0), row(Bone, 3, 1, 2, 0.3f, 0),
         "-At once: [1]\n-Bounces: [2]\n-Weaker with each bounce: [30%]{(+5%)}\n"},
        {{}, row(Gacha, 1, 1, 2, 0, 0), "-At once: [1]-[3]\n"},
        {row(LifeStolen, 1, 0, 1.5f, 0, 0), row(LifeStolen, 2, 0, 2, 0, 0), "-Life per hit: [2%]{(+0.5%)}\n"},
        {{}, row(None, 1, 1, 1, 1, 1), ""},
    };
    WduSkillStatPresenter presenter;
    for (const Case& c : cases) {
        std::string text = presenter.GetStatText(c.to, c.from, false);
        for (auto [tag, open, close] :
             {std::tuple{"<color=\"#3B4FAE\">", '[', ']'}, {"<color=\"#26794A\">", '{', '}'}})
            for (size_t at; (at = text.find(tag)) != text.npos;) {
                text.replace(at, std::strlen(tag), 1, open);
                text.replace(text.find("</color>", at), 8, 1, close);
            }
        EXPECT_EQ(text, c.text);
    }
    EXPECT_EQ(presenter.GetSkillName(1, 3), "Wick Shot Lv.3");
}
