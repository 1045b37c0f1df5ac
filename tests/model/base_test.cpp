/*
 * Checks the base layer on small inputs: tables of rows, beans, the heap, easing, text tables,
 * translations, settings, server time and string helpers. Each test builds its own data and
 * compares results with values worked out by hand. Beans, the frame time and the data folder are
 * shared by the whole process, so a test sets or resets what it relies on before it looks. The
 * start of the beans runs as a coroutine here, and the helper has to step the scheduler by hand
 * until it ends.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include "game/base/BeanContainer.hpp"
#include "game/base/BiDictionary.hpp"
#include "game/base/BlockMenu.hpp"
#include "game/base/Csv2Json.hpp"
#include "game/base/CsvParser.hpp"
#include "game/base/Ease.hpp"
#include "game/base/FibonacciHeap.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/base/Repository.hpp"
#include "game/base/SettingService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/base/TimeService.hpp"
#include "game/base/Utilities.hpp"
#include "tests/Scratch.hpp"

using testing::ElementsAre;

namespace {
// The tables call pk() for the unique key and index1() for the group, which may be shared by
// several rows.
struct Row : Object {
    int no, area;
    explicit Row(int no = 0, int area = 0) : no(no), area(area) {}
    int pk() const { return no; }
    int index1() const { return area; }
};
template <class Rows>
std::vector<int> keys(const Rows& rows) {
    std::vector<int> all;
    for (const auto& row : rows) all.push_back(row->no);
    return all;
}

// Three beans that the start order doesn't know: they come last of their kind, by name.
std::vector<std::string> calls;
// Picks who breaks the next start: 0 nobody, 1 makes TestAlpha answer false, 2 makes TestBeta
// throw after its first frame.
int failing = 0;
struct Greeter {
    virtual ~Greeter() = default;
    virtual std::string greet() = 0;
};
struct TestAlpha : Object, Greeter {
    std::string greet() override { return "alpha"; }
    bool Initialize() {
        calls.push_back("alpha");
        return failing != 1;
    }
};
// It takes a frame to start, so the order of the calls shows whether the container waits for one
// bean before it begins the next.
struct TestBeta : Object, Greeter {
    AutoWired<TestAlpha> alpha;
    std::string greet() override { return "beta and " + alpha->greet(); }
    Routine<bool> Initialize() {
        co_await nextFrame();
        calls.push_back("beta");
        if (failing == 2) throw std::runtime_error("broken");
        co_return true;
    }
    void PostInitialize() { calls.push_back("after beta"); }
};
// Registered with TestBeta first on purpose of the order check: the start still has to put
// TestAlpha before it.
BEAN(Module, TestBeta);
BEAN(Module, TestAlpha);

// Has no BEAN line, so it only gets into the container when a test puts it there in place of
// TestAlpha.
struct LoudAlpha : TestAlpha {
    std::string greet() override { return "ALPHA"; }
};

/// Starts all beans and answers what the callbacks told of the test's own.
std::vector<std::string> started() {
    // Static, so the callbacks can reach it without a capture. It is emptied on each call, and the
    // caller gets a copy.
    static std::vector<std::string> told;
    told.clear();
    auto tell = [](std::string what) {
        return [=](std::string name) {
            // Other beans report here as well; without the prefix check their names would end up
            // in the expected lists.
            if (name.starts_with("Test")) told.push_back(what + name);
        };
    };
    auto start = run(nullptr, BeanContainer::Initialize(tell("start "), tell("success "), tell("failed ")));
    // TestBeta waits for a frame, so nothing finishes unless the scheduler is stepped. The limit
    // of 200 steps keeps a start that hangs from blocking the whole run.
    for (int i = 0; i < 200 && start.running(); ++i) Scheduler::stepFrame(0.02f);
    return told;
}
}  // namespace

TEST(Repository, KeepsItsOrderThroughDeletions) {
    Repository1<Row> table;
    for (int no : {10, 20, 30, 40, 50}) table.Create(make<Row>(no));
    for (int no : {20, 50, 30}) table.Delete(no);
    for (int no : {60, 70, 80, 90}) table.Create(make<Row>(no));
    // New rows fill the freed places, the last freed first. Deleting 20, 50 and 30 frees places 1,
    // 4 and 2, so 60 goes to 2, 70 to 4, 80 to 1, and 90 is appended.
    EXPECT_THAT(keys(table.Export()), ElementsAre(10, 80, 60, 40, 70, 90));
    EXPECT_EQ(table.GetMaxPk(), 90);
    table.Delete(90);
    table.Import(table.Export());
    // Import works out the highest key from the rows it is given: with 90 deleted, that is 80.
    EXPECT_EQ(table.GetMaxPk(), 80);

    EXPECT_THROW(table.Create(make<Row>(60)), std::runtime_error);
    auto better = make<Row>(60);
    table.CreateOrUpdate(better);
    EXPECT_EQ(table.Read(60), better);
    // The replacement takes over the place of the old 60 instead of moving to the end.
    EXPECT_THAT(keys(table.ReadAll()), ElementsAre(10, 80, 60, 40, 70));
}

TEST(Repository, FindsRowsByArea) {
    Repository2<Row> table;
    for (auto [no, area] : {std::pair(1, 7), {2, 7}, {3, 8}}) table.Create(make<Row>(no, area));
    EXPECT_THAT(keys(table.ReadAllIndex1(7)), ElementsAre(1, 2));
    // Deleting by condition must clean the area index too, or the next lookup would still find
    // rows 1 and 2.
    table.DeleteIf([](const Row& row) { return row.area == 7; });
    EXPECT_THAT(keys(table.ReadAllIndex1(7)), ElementsAre());
    EXPECT_THAT(keys(table.ReadAll()), ElementsAre(3));
    EXPECT_EQ(table.GetMaxPk(), 3);
}

TEST(Beans, AreOneEachAndFoundByTypeAndInterface) {
    BeanContainer::Reset();
    AutoWired<TestBeta> beta;
    EXPECT_EQ(beta->greet(), "beta and alpha");
    EXPECT_EQ(BeanContainer::GetBean<TestBeta>().get(), beta.get());
    EXPECT_EQ(BeanContainer::GetBean<Row>(), nullptr);
    BeanContainer::Put<TestAlpha>(make<LoudAlpha>());
    // The wired field follows the container: beta was made before the exchange and still reaches
    // the new bean, and after a reset a fresh TestAlpha.
    EXPECT_EQ(beta->greet(), "beta and ALPHA");
    BeanContainer::Reset();
    EXPECT_EQ(beta->greet(), "beta and alpha");
}

TEST(Beans, StartOneAfterTheOther) {
    BeanContainer::Reset();
    calls.clear(), failing = 0;
    EXPECT_THAT(started(),
                ElementsAre("start TestAlpha", "success TestAlpha", "start TestBeta", "success TestBeta"));
    EXPECT_THAT(calls, ElementsAre("alpha", "beta", "after beta"));
    Object* alpha = BeanContainer::GetBean<TestAlpha>().get();
    failing = 1;
    // A bean that answers false ends the start, so TestBeta isn't even begun. The failed bean
    // stays in the container as the same object.
    EXPECT_THAT(started(), ElementsAre("start TestAlpha", "failed TestAlpha"));
    EXPECT_EQ(BeanContainer::GetBean<TestAlpha>().get(), alpha);
    failing = 2;
    // An exception ends the start without either callback: TestBeta gets neither a success nor a
    // failed entry.
    EXPECT_THAT(started(), ElementsAre("start TestAlpha", "success TestAlpha", "start TestBeta"));
    failing = 0;
}

TEST(Heap, GivesTheSmallestFirst) {
    DataStructures::PriorityQueue<int, float> queue(0);
    // 101 is prime, so the keys run through 0 to 100 in mixed order and then repeat. Each comes up
    // four or five times, hence the comparison that allows equals.
    for (int i = 0; i < 500; ++i) queue.Insert(i * 37 % 101, float(i * 37 % 101));
    for (int last = 0; !queue.IsEmpty();) {
        int next = queue.Pop();
        EXPECT_LE(last, next);
        last = next;
    }
    using Heap = DataStructures::FibonacciHeap<int, int>;
    Heap heap(0);
    // The heap keeps pointers to the nodes. A deque leaves its elements where they are while it
    // grows at the end; a vector could move them.
    std::deque<Heap::Node> nodes;
    for (int key : {0, 0, 5, 3, 8, 9, 4}) heap.Insert(&nodes.emplace_back(key, key));
    heap.RemoveMin();  // links the rest into trees
    heap.DecreaseKey(&nodes[5], 1);
    heap.Delete(&nodes[2]);
    // A key may only go down: 8 to 10 is refused and the node keeps its 8.
    EXPECT_THROW(heap.DecreaseKey(&nodes[4], 10), std::invalid_argument);
    std::vector<int> rest;
    while (auto* node = heap.RemoveMin()) rest.push_back(node->Data);
    // These are the data, not the keys: 9 comes second because its key was lowered to 1, and 5 is
    // gone.
    EXPECT_THAT(rest, ElementsAre(0, 9, 3, 4, 8));
}

TEST(BiDictionary, KeepsPairsOneToOne) {
    DataStructures::BiDictionary<int, const char*> pairs;
    const char *a = "a", *b = "b";
    pairs.Add(1, a);
    // A null value is passed over without an error, which is why the count below is 1 and key 2 is
    // still free.
    pairs.Add(2, nullptr);
    EXPECT_THROW(pairs.Add(1, b), std::invalid_argument);
    // Key 2 is free, but the value already belongs to key 1. A refused pair leaves nothing behind.
    EXPECT_THROW(pairs.Add(2, a), std::invalid_argument);
    EXPECT_EQ(pairs.Count(), 1);
    EXPECT_FALSE(pairs.ContainsValue(b));
    EXPECT_TRUE(pairs.RemoveValue(a));
    EXPECT_FALSE(pairs.ContainsKey(1));
    EXPECT_THROW(pairs.RemoveKey(1), std::out_of_range);
}

TEST(Ease, FollowsItsCurves) {
    // Times outside 0 to 1 are clamped: easeInQuad at 2 gives 1, not 4. The back and spring curves
    // may leave the range on their way, and an unknown type gives 0 here.
    struct {
        EaseType type;
        float time, value;
    } cases[] = {{EaseType::easeInQuad, 2, 1},
                 {EaseType::linear, -1, 0},
                 {EaseType::easeOutBack, 0.5f, 1.0877f},
                 {EaseType::easeInBack, 0.5f, -0.0877f},
                 {EaseType::spring, 0.5f, 1.051f},
                 {EaseType::easeOutBounce, 0.5f, 0.765625f},
                 {EaseType::easeInOutQuad, 0.75f, .875f},
                 {EaseType::easeInOutExpo, 0.75f, 0.984375f},
                 {EaseType(40), 0.5f, 0}};
    for (auto [type, time, value] : cases)
        EXPECT_NEAR(Ease::Run(type, 0, 1, time), value, 0.0005f) << int(type);
    for (int type = 0; type < 32; ++type) {
        // The tolerance leaves room for exponential curves that begin at 2^-10 instead of zero:
        // over a span of 3 that is about 0.0029.
        EXPECT_NEAR(Ease::Run(EaseType(type), 2, 5, 0), 2, 0.003f) << type;
        EXPECT_NEAR(Ease::Run(EaseType(type), 2, 5, 1), 5, 0.003f) << type;
    }
    EaseRunner runner(EaseType::linear, 1);
    Time::dt = 0.4f;
    // The third step would reach 1.2 and is held at 1.
    for (float value : {0.4f, 0.8f, 1.f}) EXPECT_FLOAT_EQ(runner.Run(true), value);
    EXPECT_TRUE(runner.IsPlaying());
    // The answer changes without another Run in between: after the end, the runner counts as
    // playing for one more question. Asking twice in a step therefore loses that last true.
    EXPECT_FALSE(runner.IsPlaying());
}

TEST(Ease, LeadsThroughPoints) {
    const Vec2 corners[] = {{0, 0}, {0, 4}, {4, 4}, {4, 0}};
    const std::vector<Vec2> arch = Ease::SimpleBezier(corners, 2);
    // Two pieces give three points. The middle one weighs the corners 1, 3, 3, 1 over 8: x = (12 +
    // 4) / 8 = 2, y = (12 + 12) / 8 = 3.
    EXPECT_THAT(arch, ElementsAre(Vec2(0, 0), Vec2(2, 3), Vec2(4, 0)));

    const std::vector<Vec2> way = Ease::NewCatmullRom(std::span(corners, 3), 2, false);
    // The number is that of points put between two corners: two stretches of 3 steps plus the
    // starting point make 7, so the corners sit at 0, 3 and 6.
    ASSERT_EQ(way.size(), 7u);
    EXPECT_EQ(way[3], corners[1]);
    EXPECT_EQ(way[6], corners[2]);
    EXPECT_GT(way[4].y, 4) << "the bend is round";
    const std::vector<Vec2> round = Ease::NewCatmullRom(corners, 1, true);
    ASSERT_EQ(round.size(), 9u);
    // Halfway, the spline weighs the four corners around it -1, 9, 9, -1 over 16. The closed way
    // takes the last corner as the one before the first: x = (-4 - 4) / 16 = -0.5, y = (36 - 4) /
    // 16 = 2.
    EXPECT_EQ(round[1], Vec2(-0.5f, 2));
    EXPECT_EQ(round.back(), corners[0]);
    EXPECT_TRUE(Ease::NewCatmullRom(std::span(corners, 1), 3, true).empty());
}

TEST(Table, ReadsRowsByColumnName) {
    struct Line : Object {
        int code = 3;
        float rate = 0;
        bool open = false;
        std::string name;
        void fields(rec::Fields& v) { v("code", code)("rate", rate)("open", open)("name", name); }
    };
    // Comment lines, empty lines and the column without a field are skipped. An empty or absent
    // cell leaves the field's default, so the second row keeps code 3.
    auto rows =
        ReadTable<Line>("# for authors\r\ncode\tname\trate\topen\tnote\n\n7\t007\t-0.25\tTRUE\tx\n\tTrue\n");
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(rows[0]->code, 7);
    EXPECT_EQ(rows[0]->name, "007");
    EXPECT_EQ(rows[0]->rate, -0.25f);
    EXPECT_TRUE(rows[0]->open);
    EXPECT_EQ(rows[1]->code, 3);
    EXPECT_EQ(rows[1]->name, "True");
    EXPECT_THROW(ReadTable<Line>("code\nmany"), std::runtime_error);
    EXPECT_THROW(ReadTable<Line>("# nothing\n"), std::runtime_error);
}

TEST(Table, BecomesJson) {
    // Plain digits go out bare while -7 is quoted. Cells beyond the header are dropped, and absent
    // ones become empty strings.
    EXPECT_EQ(Csv2Json::ToJson("# for authors\r\ncode\tname\topen\r\n7\tRed \"cap\"\tTrue\tmore\n-7\tC:\\\n"),
              R"([
  {
    "code": 7,
    "name": "Red \"cap\"",
    "open": True
  },
  {
    "code": "-7",
    "name": "C:\\",
    "open": ""
  }
]
)");
    EXPECT_EQ(Csv2Json::ToJson("code\n"), "[\n]\n");
    EXPECT_THROW(Csv2Json::ToJson("# nothing"), std::out_of_range);
}

TEST(Texts, FallBackAndFill) {
    BeanContainer::Reset();
    AutoWired<StringBundleService> sb;
    // A reference into the live settings, so assigning to it switches the language for the lookups
    // below.
    auto& language = BeanContainer::GetBean<SettingService>()->value->language;
    sb->LoadTsv(
        "key\tko\ten\nItem.Got\t{0}[을|를] 얻다\tGot {0}\\nand {1}\nonly\t나만\t\n{{0}}\t\t{{{0}}}\n");
    language = "pl";
    // There is no column for pl, so English is used. Keys ignore case, and the written \n becomes
    // a line break.
    EXPECT_EQ(sb->Get("ITEM.got", "a", 2), "Got a\nand 2");
    // The English cell is empty, so the Korean one steps in.
    EXPECT_EQ(sb->Get("only"), "나만");
    EXPECT_EQ(sb->Get("No.Such"), "no.such");
    EXPECT_EQ(sb->Get("item.got", "a"), "");  // and a line in the log
    // Doubled braces stand for one literal brace: the outer pairs shrink to { and }, and the
    // innermost {0} takes the 5.
    EXPECT_EQ(sb->Get("{{0}}", 5), "{5}");
    language = "ko";
    // The particle depends on the last syllable: 을 after a final consonant, 를 after a vowel. A
    // Latin word gets the second form.
    EXPECT_EQ(sb->Get("item.got", "검"), "검을 얻다");
    EXPECT_EQ(sb->Get("item.got", "나무"), "나무를 얻다");
    EXPECT_EQ(sb->Get("item.got", "Axe"), "Axe를 얻다");
    EXPECT_EQ(sb->GetWithRoEuroValue("칼"), "칼korean.ro");
}

TEST(Texts, KnowTheLanguagesOfSystems) {
    for (auto [system, code] : {std::pair("de_AT.UTF-8", "de"), {"zh_TW", "zh-hant"}, {"C", "en"}})
        EXPECT_EQ(StringBundleService::ToLanguageCode(system), code);
    EXPECT_EQ(StringBundleService::ToSystemLanguage("zh-hant"), "zh-hant");
    EXPECT_EQ(StringBundleService::ToSystemLanguage("xx"), "en");
}

TEST(Settings, KeepDefaultsForWhatTheFileLacks) {
    const Scratch scratch("settings");
    // The folder is global, so it must be put back at the end or later tests would write into the
    // scratch folder.
    std::string before = std::exchange(Files::data, scratch.folder);
    // A null or a value of the wrong type costs only that field its content, while a cut or empty
    // file gives all defaults. The next scene isn't taken from the file, so 3 still reads as None.
    struct {
        const char* file;
        float bgm;
    } cases[] = {{R"({"bgmVolume":0.2,"pref":null,"shared":{"nextScene":3}})", 0.2f},
                 {R"({"bgmVolume":0.2,"padOpacity":"much"})", 0.2f},
                 {R"({"bgmVolume":0.2,"padOpac)", 0.5f},
                 {"", 0.5f}};
    for (auto [file, bgm] : cases) {
        Files::write(URL::localSetting(), file);
        SettingService settings;
        settings.Initialize();
        EXPECT_EQ(settings.value->bgmVolume, bgm) << file;
        EXPECT_EQ(settings.value->padOpacity, 50) << file;
        EXPECT_EQ(settings.value->shared.nextScene, SceneType::None) << file;
        settings.value->vsync = true;
        settings.Sync(true);
        settings.Initialize();  // the next pass keeps what is in memory
        EXPECT_TRUE(settings.value->vsync);
    }
    // A new service has nothing in memory, so this true can only come from what Sync wrote.
    SettingService again;
    again.Initialize();
    EXPECT_TRUE(again.value->vsync);
    Files::data = before;
}

TEST(ServerTime, MovesInSmallStepsOnceKnown) {
    TimeService service;
    Time::fixedDate = 1000;
    // The first time is taken whatever the distance: 1300 s against a local clock of 1000 s gives
    // an offset of 300000 ms.
    service.SetServerTimeMilli(1'300'000);
    EXPECT_EQ(service.GetServerUnixTime(), 1300);
    service.SetServerTimeMilli(1'300'000 + 9999);
    EXPECT_EQ(service.serverTimeOffset, 309'999);
    service.SetServerTimeMilli(1'309'999 + 10'000);
    // After that, the offset moves only by less than 10000 ms at once: 9999 was taken, 10000 is
    // ignored.
    EXPECT_EQ(service.serverTimeOffset, 309'999);
    Time::fixedDate = -1;
    EXPECT_EQ(service.GetRemainTimeTextHMS(3725), "01:02:05");
    // Hours run on past a day instead of wrapping.
    EXPECT_EQ(service.GetRemainTimeTextHMS(360000), "100:00:00");
    EXPECT_EQ(service.GetRemainTimeTextMS(3725), "62:05");
    EXPECT_EQ(service.GetRemainTimeTextDorHMS(86399), "23:59:59");
}

TEST(Utilities, AverageAndNumbers) {
    AverageFilterFloat filter(1);
    Time::dt = 0.1f;
    filter.Filter(1);
    EXPECT_FLOAT_EQ(filter.Filter(2), 1.5f);
    Time::scale = 0.001f;
    // With time almost standing still a sample is dropped: the average stays and only two values
    // are kept.
    EXPECT_FLOAT_EQ(filter.Filter(100), 1.5f);
    EXPECT_EQ(filter.GetRaw().size(), 2u);
    for (auto [text, trimmed] : {std::pair("1.00", "1"), {"10.50", "10.5"}, {"100", "100"}, {"0.25", "0.25"}})
        EXPECT_EQ(StringUtil::TrimFloat(text), trimmed);
    // Amounts are cut, not rounded, and shortened from 10000 on.
    for (auto [amount, shown] :
         {std::pair(9999, "9999"), {10'000, "10K"}, {999'999, "999K"}, {1'500'000, "1M"}})
        EXPECT_EQ(StringUtil::Short(amount), shown);
    EXPECT_EQ(ColorUtil::FromHex("ff6b6b").g, 107 / 255.f);
    EXPECT_THROW(ColorUtil::FromHex("ff6"), std::invalid_argument);
    EXPECT_EQ(URL::encode("a/b?c"), "a%2Fb%3Fc");
    EXPECT_EQ(StringUtil::Indent("a\nb", 1), "    a\n    b");
    EXPECT_EQ(StringUtil::Indent("a\nb", 0), "a\nb");

    // The rectangle spans x 1 to 3 and y 1 to 2; a point outside moves to the nearest edge on each
    // axis.
    for (auto [point, inside] :
         {std::pair(Vec2{9, -1}, Vec2{3, 1}), {{2, 1.5f}, {2, 1.5f}}, {{0, 7}, {1, 2}}})
        EXPECT_EQ(RectExtensions::FitIn({1, 1, 2, 1}, point), inside);
    const float quarter = std::numbers::pi_v<float> / 2;
    for (auto [turned, expected] : {std::pair(Vector3Extension::RotateX({1, 2, 3}, quarter), Vec3(1, -3, 2)),
                                    {Vector3Extension::RotateY({1, 2, 3}, quarter), {3, 2, -1}},
                                    {Vector3Extension::RotateZ({1, 2, 3}, quarter), {-2, 1, 3}}})
        EXPECT_LT((turned - expected).xy().length() + std::abs(turned.z - expected.z), 1e-5f);
}

TEST(Utilities, NoLetterIsCutInTwo) {
    EXPECT_EQ(StringUtil::Head("Röte", 0), "");
    // Counts letters, not bytes: ö takes two bytes in UTF-8, so this result is three bytes long.
    EXPECT_EQ(StringUtil::Head("Röte", 2), "Rö");
    EXPECT_EQ(StringUtil::Head("Röte", 9), "Röte");
}

TEST(Utilities, WordsAreReadOneByOne) {
    Scanner words("12 \t-7\nten 2.5");
    EXPECT_EQ(words.NextInt(), 12);
    EXPECT_EQ(words.NextInt(), -7);
    // The word that isn't a number is used up all the same, so the next read gets 2.5.
    EXPECT_THROW(words.NextInt(), std::invalid_argument);
    EXPECT_TRUE(words.HasNext());
    EXPECT_EQ(words.NextDouble(), 2.5);
    EXPECT_FALSE(words.HasNext());
    EXPECT_FALSE(Scanner(" 1").HasNext()) << "a text begins with its first word";
}
