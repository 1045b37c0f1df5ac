#include <gmock/gmock.h>

#include "tests/engine/Field.hpp"

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {
/// Tells what enters and leaves.
class Watch : public Component, public TriggerHandler {
  public:
    std::vector<std::string> heard;
    std::function<void()> onEnter;
    void onTriggerEnter(Collider& other) override {
        heard.push_back("+" + other.node().name);
        if (onEnter) onEnter();
    }
    void onTriggerExit(Collider& other) override { heard.push_back("-" + other.node().name); }
    std::vector<std::string> step() {
        Field::step();
        return std::exchange(heard, {});
    }
};

struct TriggerTest : testing::Test {
    Field field;
    SceneNode* node = Field::node({0, 0}, "Radar");
    CircleCollider* radar = node->add<CircleCollider>();
    Watch* watch = node->add<Watch>();
    TriggerTest() {
        radar->trigger = true;
        radar->radius = 2;
    }
    static CircleCollider* thing(const std::string& name, Vec2 at) {
        auto* c = Field::node(at, name)->add<CircleCollider>();
        c->radius = 0.5f;
        return c;
    }
};
}  // namespace

TEST_F(TriggerTest, KeepsWhatItHoldsInOrderOfEntry) {
    thing("B", {9, 0});
    auto* a = thing("A", {1, 0});
    auto* c = thing("C", {0, 9});
    EXPECT_THAT(watch->step(), ElementsAre("+A"));
    c->node().setPosition({0, 2.4f});
    EXPECT_THAT(watch->step(), ElementsAre("+C"));
    radar->radius = 20;
    EXPECT_THAT(watch->step(), ElementsAre("+B"));
    EXPECT_EQ(radar->inside()[0], a);
    EXPECT_EQ(radar->inside()[1], c);
    radar->radius = 1.8f;
    EXPECT_THAT(watch->step(), UnorderedElementsAre("-B", "-C"));
    EXPECT_THAT(radar->inside(), ElementsAre(a));
    EXPECT_THAT(watch->step(), ElementsAre());
    EXPECT_THAT(Motion::overlap({0, 2}, 1), UnorderedElementsAre(c));
}

TEST_F(TriggerTest, SwitchingRules) {
    auto* a = thing("A", {1, 0});
    watch->step();
    // Off: forgotten without a word. On: tells what stands there.
    radar->setEnabled(false);
    EXPECT_THAT(radar->inside(), ElementsAre());
    EXPECT_THAT(watch->step(), ElementsAre());
    radar->setEnabled(true);
    EXPECT_THAT(watch->step(), ElementsAre("+A"));

    // A collider that is off stays while it is there, but enters nothing new.
    a->setEnabled(false);
    EXPECT_THAT(watch->step(), ElementsAre());
    EXPECT_THAT(radar->inside(), ElementsAre(a));
    radar->setEnabled(false);
    radar->setEnabled(true);
    EXPECT_THAT(watch->step(), ElementsAre());
    a->setEnabled(true);
    EXPECT_THAT(watch->step(), ElementsAre("+A"));
    a->setEnabled(false);

    // Its node's end is told at once.
    a->node().setActive(false);
    EXPECT_THAT(std::exchange(watch->heard, {}), ElementsAre("-A"));
    a->setEnabled(true);
    a->node().setActive(true);
    EXPECT_THAT(watch->step(), ElementsAre("+A"));
    a->node().destroy();
    EXPECT_THAT(std::exchange(watch->heard, {}), ElementsAre("-A"));
}

TEST_F(TriggerTest, AllContactsOfAFrameAreToldExceptOfWhatIsGone) {
    thing("A", {1, 0});
    thing("B", {0, 1});
    auto* c = thing("C", {-1, 0});
    watch->onEnter = [&] {
        radar->setEnabled(false);
        c->node().setActive(false);  // back to its pool, and out again as somebody else
        c->node().setActive(true);
    };
    EXPECT_THAT(watch->step(), ElementsAre("+A", "+B"));
    EXPECT_THAT(watch->step(), ElementsAre());
}

TEST_F(TriggerTest, AUnitDoesNotSeeItselfAndBodiesAreLookedThrough) {
    Agent* unit = Field::unit({1, 0});
    unit->node().name = "Unit";
    SceneNode* core = unit->node().addChild("Core");
    core->add<CircleCollider>();
    SceneNode* own = core->addChild("Own");
    auto* ownRadar = own->add<CircleCollider>();
    ownRadar->trigger = true;
    ownRadar->radius = 5;
    auto* ownWatch = own->add<Watch>();
    thing("Chest", {3, 0});
    EXPECT_THAT(watch->step(), UnorderedElementsAre("+Core"));
    EXPECT_THAT(ownWatch->heard, ElementsAre("+Chest"));
}

TEST_F(TriggerTest, TellsItsReceiverInstead) {
    auto* owner = Field::node({0, 0}, "Owner")->add<Watch>();
    radar->receiver = owner;
    thing("A", {1, 0});
    EXPECT_THAT(watch->step(), ElementsAre());
    EXPECT_THAT(owner->heard, ElementsAre("+A"));
}

TEST_F(TriggerTest, BoxesTurnWithTheirNode) {
    auto* beam = Field::node({10, 10}, "Beam")->add<BoxCollider>();
    beam->trigger = true;
    beam->size = {6, 0.2f};
    beam->offset = {3, 0};
    auto* seen = beam->node().add<Watch>();
    thing("East", {15, 10});
    thing("North", {10, 15});
    auto* box = Field::node({13.6f, 13.6f}, "Box")->add<BoxCollider>();
    EXPECT_THAT(seen->step(), ElementsAre("+East"));
    beam->node().setLocalAngles({0, 0, 90});
    EXPECT_THAT(seen->step(), UnorderedElementsAre("-East", "+North"));
    beam->node().setLocalAngles({0, 0, 45});
    EXPECT_THAT(seen->step(), UnorderedElementsAre("-North", "+Box"));
    box->size = {0.1f, 0.1f};
    box->node().setPosition({13.6f, 13.2f});
    EXPECT_THAT(seen->step(), ElementsAre("-Box"));
}

TEST(Triggers, SeeWallsUnderTheirMiddle) {
    Field field({"#...", "#...", "#...", "#..."});
    SceneNode* node = Field::node({3, 2}, "Shot");
    auto* shot = node->add<CircleCollider>();
    shot->trigger = true;
    shot->radius = 0.5f;
    auto* watch = node->add<Watch>();
    EXPECT_THAT(watch->step(), ElementsAre());
    node->setPosition({1.2f, 2});
    EXPECT_THAT(watch->step(), ElementsAre());
    node->setPosition({0.95f, 2});
    EXPECT_THAT(watch->step(), ElementsAre("+Walls"));
    node->setPosition({1.2f, 2});
    EXPECT_THAT(watch->step(), ElementsAre("-Walls"));
}
