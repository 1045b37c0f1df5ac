#include "game/story/PaperBook.hpp"

#include "game/app/TweenExtensions.hpp"

REGISTER(PaperBook);

void PaperBook::fields(rec::Fields& v) { v("pages", pages)("shadow", shadow)("duration", duration); }

void PaperBook::onCreate() {
    for (const Ref<SceneNode>& page : pages->node().children()) sheets.push_back(page->get<UiRect>());
    // On the right the first page lies on top, on the left the last one
    for (size_t i = 0; i < sheets.size(); ++i) {
        if (i % 2) {
            sheets[i]->node().setLastSibling();
        } else {
            sheets[i]->node().setSiblingIndex(0);
        }
    }
    lay(0);
}

void PaperBook::onDisable() { setCurrentPaper(current); }

void PaperBook::setCurrentPaper(int paper) {
    turning.stop();
    current = std::clamp(paper, 0, papers());
    lay(float(current));
}

void PaperBook::turn(int paper) {
    setCurrentPaper(current);
    if (paper < 0 || paper > papers()) return;
    current = paper;
    glide();
}

void PaperBook::glide() {
    turning.stop();
    const float from = place, way = float(current) - from;
    turning = run(TweenExtensions::RunEaseUnscaled(
        EaseType::easeInOutSine, duration * std::max(0.3f, std::abs(way)),
        [this, from, way](float v) { lay(from + way * std::clamp(v, 0.f, 1.f)); },
        [this] { lay(float(current)); }));
}

void PaperBook::lay(float at) {
    place = at;
    const int open = int(place);
    const float width = pages->size().x, height = pages->size().y;
    const float fold = width * (1 - (place - float(open)));
    for (int i = 0; i < int(sheets.size()); ++i) {
        const int paper = i / 2;
        const bool back = i % 2;
        float left = back ? -width : 0, shown = 0;
        if (paper == open) {  // folded over: its back comes from the right
            left = back ? 2 * fold - width : 0;
            shown = back ? width - fold : fold;
        } else if (back ? paper == open - 1 : paper == open + 1 && fold < width) {
            shown = width;
        }
        sheets[i]->node().setActive(shown > 0);
        sheets[i]->setAnchoredPosition({left, 0});
        sheets[i]->setSizeDelta({shown, height});
    }
    if (!shadow) return;
    const float lift = std::sin(std::numbers::pi_v<float> * fold / width);
    shadow->node().setActive(isTurning());
    shadow->setAnchoredPosition({fold, 0});
    shadow->setSizeDelta({std::min(width - fold, 48 * lift), height});
}

float PaperBook::pulled(const PointerEvent& e) const {
    const UiRect& own = need(get<UiRect>());
    return (own.toLocal(e.pressed).x - own.toLocal(e.position).x) / (2 * pages->size().x);
}

void PaperBook::onBeginDrag(const PointerEvent&) {
    setCurrentPaper(current);
    grabbed = place;
}

void PaperBook::onDrag(const PointerEvent& e) {
    turning.stop();
    const float at = std::clamp(grabbed + pulled(e), grabbed - 1, grabbed + 1);
    lay(std::clamp(at, 0.f, float(papers())));
}

void PaperBook::onEndDrag(const PointerEvent& e) {
    constexpr float enough = 0.06f;
    const float way = pulled(e);
    const int paper = int(grabbed) + (way > enough ? 1 : way < -enough ? -1 : 0);
    current = std::clamp(paper, 0, papers());
    glide();
}
