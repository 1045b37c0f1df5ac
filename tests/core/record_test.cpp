/*
 * Sends small sample objects through the readers and writers of records, which learn the members
 * of a type from its fields() method: JSON in both directions, rows of table cells, and YAML. Row
 * mixes numbers, an enum, objects and containers, while Profile holds Blocks whose class is named
 * in the YAML text. yamlError() turns a failed read into its message so that a test can compare
 * it. The last two tests stand apart and cover EventBusTopic and str().
 */
#include "engine/core/Record.hpp"

#include <gtest/gtest.h>

#include "engine/core/EventBusTopic.hpp"
#include "engine/core/Vec.hpp"
#include "engine/core/Yaml.hpp"

namespace {
// The gap makes numbers differ from positions: Walk is 4 and Run is 5. JSON writes a member as its
// number but a map key as its name.
ENUM(Gait, None, Walk = 4, Run)

struct Skill : Object {
    int code = 0;
    float power = 0.3f;
    void fields(rec::Fields& v) { v("code", code)("power", power); }
};
struct Row : Object {
    int no = 7;
    Gait gait = Gait::Walk;
    std::string name;
    Vec2 at;
    Ref<Skill> main;
    std::vector<Ref<Skill>> skills;
    std::map<Gait, int> counts;
    std::set<int> seen;
    void fields(rec::Fields& v) {
        v("no", no)("gait", gait)("name", name)("at", at)("main", main)("skills", skills)("counts", counts)(
            "seen", seen);
    }
};
struct Block : Object {
    virtual void fields(rec::Fields&) {}
};
struct Fence : Block {
    int height = 1;
    Color color;
    void fields(rec::Fields& v) override { v("height", height)("color", color); }
};
REGISTER(Fence);
struct Profile {
    std::vector<Ref<Block>> blocks;
    Vec2 size;
    void fields(rec::Fields& v) { v("blocks", blocks)("size", size); }
};

// Gives "" when the text is read without a fault. An exception other than DataError passes through
// and fails the test.
std::string yamlError(const char* text) {
    Profile p;
    try {
        rec::YamlReader{"test.yaml", {}, {}}.read(rec::parseYaml(text, "test.yaml"), p);
    } catch (const DataError& e) {
        return e.what();
    }
    return "";
}
}  // namespace

TEST(Record, JsonKeepsDeclaredOrderAndShortFloats) {
    Row row;
    row.name = "a \"b\"\n";
    row.at = {0.1f, -2};
    row.skills = {make<Skill>()};
    row.counts = {{Gait::Run, 3}};
    row.seen = {5, 1};
    std::string text = rec::toJson(row);
    // The set was filled as {5, 1} and comes out sorted. 0.1f appears in its shortest form, not as
    // the 0.100000001 that it holds.
    EXPECT_EQ(text, R"({"no":7,"gait":4,"name":"a \"b\"\n","at":{"x":0.1,"y":-2},"main":null,)"
                    R"("skills":[{"code":0,"power":0.3}],"counts":{"Run":3},"seen":[1,5]})");
    Row again;
    rec::fromJson(text, again);
    EXPECT_EQ(rec::toJson(again), text);
}

TEST(Record, JsonFillsPresentObjectsInPlace) {
    Row row;
    row.main = make<Skill>();
    row.main->code = 12;
    Ref<Skill> before = row.main;
    // The Skill that is already there gets the new power and keeps its code of 12, so whoever else
    // holds it sees the change. An unknown member is skipped with all that is nested in it.
    rec::fromJson(R"({"main":{"power":2,"unknown":[1,{"a":2}]},"no":3})", row);
    EXPECT_EQ(row.main, before);
    EXPECT_EQ(before->code, 12);
    EXPECT_EQ(before->power, 2);
    EXPECT_EQ(row.gait, Gait::Walk) << "missing members keep their defaults";
    // Among these are a number beyond the range of int, a list where an object belongs and the
    // reverse, and text after the end.
    for (const char* broken : {"", "{", R"({"no":"x"})", R"({"no":3000000000})", R"({"at":[1,2]})",
                               R"({"skills":{}})", "[1]", "{}x"})
        EXPECT_THROW(rec::fromJson(broken, row), std::runtime_error) << broken;
    // This text is well formed, yet 200 nested lists are too deep, even inside a member that is
    // skipped.
    const std::string deep = R"({"unknown":)" + std::string(200, '[') + std::string(200, ']') + '}';
    EXPECT_THROW(rec::fromJson(deep, row), std::runtime_error);
}

TEST(Record, CellsConvertOrSayWhy) {
    Row row;
    // The type of the member decides: "007" becomes 7 for an int and stays "007" for a string. A
    // column without a member is ignored.
    rec::readCells({"no", "gait", "name", "other"}, {"007", "Run", "007", "x"}, &row, rec::typeOf<Row>());
    EXPECT_EQ(row.no, 7);
    EXPECT_EQ(row.gait, Gait::Run);
    EXPECT_EQ(row.name, "007");
    EXPECT_THROW(rec::readCells({"no"}, {"many"}, &row, rec::typeOf<Row>()), std::runtime_error);
}

TEST(Record, YamlNamesClassesAndFaults) {
    Profile p;
    rec::YamlReader{"test.yaml", {}, {}}.read(
        rec::parseYaml("size: [3, 4]\nblocks:\n- block: Fence\n  height: 2\n  color: \"#FF0000\"",
                       "test.yaml"),
        p);
    ASSERT_EQ(p.blocks.size(), 1u);
    EXPECT_EQ(cast<Fence>(p.blocks[0])->height, 2);
    EXPECT_EQ(cast<Fence>(p.blocks[0])->color, (Color{1, 0, 0, 1}));
    EXPECT_EQ(p.size, (Vec2{3, 4}));

    EXPECT_EQ(yamlError("size: [3, x]"), "test.yaml:1: \"x\" is no float");
    EXPECT_EQ(yamlError("blocks:\n- block: Fance"), "test.yaml:2: there is no \"Fance\"");
    EXPECT_NE(yamlError("\nsizes: 3").find("test.yaml:2"), std::string::npos);
    EXPECT_NE(yamlError("size: [").find("test.yaml:"), std::string::npos);
}

TEST(EventBusTopic, KeepsOrderAndHandlersEqualByReceiverAndMethod) {
    struct Listener : Object {
        std::string& out;
        char name;
        std::function<void()> also;
        Listener(std::string& o, char n) : out(o), name(n) {}
        void hear(int v) {
            out += name + std::to_string(v);
            if (also) also();
        }
    };
    std::string out;
    auto a = make<Listener>(out, 'a'), b = make<Listener>(out, 'b');
    EventBusTopic<int> topic;
    topic.Add(a.get(), &Listener::hear);
    topic.Add(b.get(), &Listener::hear);
    topic.Add(a.get(), &Listener::hear);
    // Remove takes the last equal entry: a, b, a becomes a, b. Had the first one gone, the text
    // would be "b1a1".
    topic.Remove(a.get(), &Listener::hear);
    topic.Fire(1);
    EXPECT_EQ(out, "a1b1") << "the one added last went";
    out.clear();
    a->also = [&] { topic.Remove(b.get(), &Listener::hear); };
    topic.Fire(2);
    topic.Fire(3);
    EXPECT_EQ(out, "a2b2a3") << "a fire walks the list as it stood at its start";
    a.kill();
    topic.Fire(4);
    EXPECT_EQ(out, "a2b2a3");
}

TEST(Text, PutsPartsOfAllKindsTogether) {
    // A pointer also converts to bool, so this must not come out as "true".
    const char* pointer = "pointer";
    EXPECT_EQ(str("Enemy", 102, ':', 0.25f, ' ', true, ' ', pointer, ' ', std::string("text")),
              "Enemy102:0.25 true pointer text");
}
