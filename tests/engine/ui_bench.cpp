// A full screen of the user interface: a list of 100 rows, each with a panel, two pictures and a text.
#include <benchmark/benchmark.h>

#include "engine/core.hpp"
#include "engine/input/Input.hpp"
#include "engine/scene/Scenes.hpp"
#include "engine/ui/Text.hpp"
#include "engine/ui/Ui.hpp"

namespace {
UiRect& add(SceneNode& parent, Vec2 at, Vec2 size) {
    UiRect* rect = parent.addChild("part")->add<UiRect>();
    rect->setSizeDelta(size);
    rect->setAnchoredPosition(at);
    return *rect;
}

struct Screen {
    std::vector<Text*> texts;

    Screen() {
        Input::screen = {720, 1280};
        SceneNode& root = *Scenes::root().addChild("Canvas");
        root.add<UiRect>();
        root.add<Canvas>();
        for (int i = 0; i < 100; ++i) {
            UiRect& row = add(root, {float(i % 4) * 160 - 240, float(i) * 12 - 600}, {150, 48});
            row.node().add<Image>()->sprite = Sprites::find("ui/panel/row");
            for (float x : {-60.f, 60.f})
                add(row.node(), {x, 0}, {24, 24}).node().add<Image>()->sprite = Sprites::find("ui/page/on");
            Text* text = add(row.node(), {0, 0}, {90, 40}).node().add<Text>();
            text->text = str("Rain <color=#bf2a3d>", i, "</color>: bring your own umbrella");
            text->dot = 2;
            texts.push_back(text);
        }
    }
    ~Screen() { Scenes::clear(); }
    void show() {
        Ui::layout();
        batch.begin({0, 0, 720, 1280}, false);
        Ui::draw(batch);
    }
    Batch batch;
};

void BM_NothingChanged(benchmark::State& state) {
    Screen screen;
    screen.show();
    for (auto _ : state) screen.show();
}
BENCHMARK(BM_NothingChanged);

void BM_LayoutOnly(benchmark::State& state) {
    Screen screen;
    for (auto _ : state) Ui::layout();
}
BENCHMARK(BM_LayoutOnly);

/// One letter after the other becomes visible, as in a balloon.
void BM_TypedText(benchmark::State& state) {
    Screen screen;
    const std::string words =
        "From above: “Good. Come home by the drain. Bring the lamp. No rainbow, no oil.”";
    size_t shown = 0;
    for (auto _ : state) {
        shown = shown % 40 + 1;
        screen.texts[0]->text =
            str(words.substr(0, shown), "<color=#FFFFFF00>", words.substr(shown), "</color>");
        benchmark::DoNotOptimize(screen.texts[0]->preferredHeight());
    }
}
BENCHMARK(BM_TypedText);

void BM_NewText(benchmark::State& state) {
    Screen screen;
    int n = 0;
    for (auto _ : state) {
        screen.texts[0]->text = str("Life ", ++n, " of 12345, 무지개는 어디에 있을까요?");
        benchmark::DoNotOptimize(screen.texts[0]->preferredHeight());
    }
}
BENCHMARK(BM_NewText);
}  // namespace
