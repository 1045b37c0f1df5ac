/*
 * Shows a glass and animates the water leaving and entering it. `tube` is the model, which has
 * already changed when an animation starts; `height` counts the units on show, and the difference
 * between the two is what remains to be played. PopColors() carries the glass over, tips it unit
 * by unit and brings it back, while PushColors() adds units to the other glass. Both go through
 * ArrangeLiquid(), which lays out the units for the current tilt and their fill.
 */
#include "game/puzzle/PzuTube.hpp"

#include <cmath>
#include <numbers>

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/puzzle/PzTubeService.hpp"

REGISTER(PzuTubeLiquid);
REGISTER(PzuTube);
CALLABLE(PzuTube, OnClickTube);

namespace {
constexpr float unit = 60;  // height of one unit of liquid
constexpr float pourTime = 0.15f;
}  // namespace

// --- One unit

void PzuTubeLiquid::fields(rec::Fields& v) { v("image", image); }
void PzuTubeLiquid::onCreate() { rt = get<UiRect>(); }

void PzuTubeLiquid::Display(Color color) {
    image->color = color;
    // A unit that was poured out went back to the pool with a fill of 0.
    fill = 1;
}

Routine<> PzuTubeLiquid::PlayPush() {
    // Takes the present size as the full one, so ArrangeLiquid() has to run before this.
    const Vec2 full = rt->sizeDelta();
    auto show = [this, full](float v) {
        fill = std::clamp(v, 0.f, 1.f);
        rt->setSizeDelta({full.x, full.y * fill});
    };
    show(0);
    co_await TweenExtensions::RunEase(EaseType::linear, pourTime, show);
}

Routine<> PzuTubeLiquid::PlayPop(std::function<void(float)> onUpdate) {
    auto show = [this, onUpdate](float v) {
        // Only the fill changes here. The size follows when `onUpdate` leads to SetDegree() and so
        // to ArrangeLiquid().
        fill = 1 - std::clamp(v, 0.f, 1.f);
        onUpdate(1 - fill);
    };
    co_await TweenExtensions::RunEase(EaseType::linear, pourTime, show);
}

// --- A glass

void PzuTube::fields(rec::Fields& v) { v("mold", mold)("flight", flight)("glass", glass)("body", body); }

void PzuTube::onCreate() {
    rt = get<UiRect>();
    button = get<Button>();
}

void PzuTube::Display(Ref<PzTube> tube, Ref<PzuTubeGroup> group) {
    this->tube = tube;
    this->group = group;
    rt->setAnchoredPosition(tube->pos);
    flight->setAnchoredPosition({});
    goPooler->Return(liquids, true);
    // The liquids have to be there before SetDegree(), which lays them out.
    for (int color : tube->colors) addLiquid(color);
    height = int(tube->colors.size());
    SetSide(Side::Left);
    SetDegree(0);
}

void PzuTube::addLiquid(int colorKey) {
    const Ref<PzuTubeLiquid> liquid = goPooler->Get(mold, &body->node());
    liquid->Display(pzTubeService->GetColor(colorKey));
    liquids.push_back(liquid);
}

void PzuTube::OnGoingIntoPool() {
    // The routines work on `liquids` and `height`, so they must stop before both are emptied.
    for (Handle<>* routine : {&moveRoutine, &pushRoutine, &popRoutine}) routine->stop();
    goPooler->Return(liquids, true);
    height = 0;
    SetDegree(0);
}

void PzuTube::OnClickTube() { group->SetTargeted(*this); }

/// It tilts around the upper corner over which it pours.
void PzuTube::SetSide(Side side) {
    this->side = side;
    const bool right = side == Side::Right;
    glass->setPivot({right ? 0.875f : 0.125f, 1});
    glass->setAnchoredPosition({right ? 30.f : -30.f, 0});
}

void PzuTube::SetDegree(float to) {
    glass->node().setLocalAngles({0, 0, to});
    // Keeps the sign meaningful for angles given as a full turn: 300 becomes -60, a tilt to the
    // right.
    degree = to > 180 ? to - 360 : to;
    ArrangeLiquid();
}

/// The surfaces stay level while the glass tilts: the water stands ever steeper in it.
void PzuTube::ArrangeLiquid() {
    const float angle = degree * std::numbers::pi_v<float> / 180;
    // `k` is the cosine, kept above 0 because it is divided by below. At 60 degrees it is 0.5: a
    // unit is drawn 30 high, yet the next one starts 60 further up the glass. Near 90 degrees the
    // tangent has no bound, so `h` stops at 270.
    const float k = std::max(std::cos(angle), 1e-4f);
    const float h = k < 1e-3f ? 270 : std::min(unit * std::tan(std::abs(angle)), 270.f);
    const float base = std::max(unit * k, 15.f), step = std::max(base / k, unit);
    const float x = 0.5f - 0.375f * std::sin(angle);
    float y = 0;
    for (const Ref<PzuTubeLiquid>& liquid : liquids) {
        // Only the lowest unit gets the extra height, which fills the corner that the tilt opens
        // beneath it. At 60 degrees that is about 104 / 2 = 52.
        const float extra = y == 0 ? h / 2 : 0;
        liquid->node().setLocalAngles({0, 0, -degree});
        liquid->rt->setAnchors({x, 0}, {x, 0});
        liquid->rt->setSizeDelta({1000, (base + k * extra) * liquid->fill});
        liquid->rt->setAnchoredPosition({0, y});
        y += step + extra;
    }
}

void PzuTube::SetSelect(bool selected) {
    moveRoutine.stop();
    // The goal is reckoned from the resting place, so a lift broken off half-way still ends in the
    // right spot.
    moveRoutine = run(MoveTo(tube->pos + Vec2{0, selected ? 80.f : 0.f}));
}

Routine<> PzuTube::MoveTo(Vec2 to) {
    co_await TweenExtensions::MoveTo(rt, EaseType::easeInOutQuad, 0.25f, to, false);
}

// --- Pouring out

void PzuTube::PopColors(PzuTube& to) {
    if (isPouring()) return;
    moveRoutine.stop();
    // The lift passes from `rt` to `flight`, so the glass doesn't jump while its tapped area
    // returns to its place.
    flight->setAnchoredPosition(rt->anchoredPosition() - tube->pos);
    rt->setAnchoredPosition(tube->pos);
    popRoutine = run(PopRoutine(to.tube));
    node().setLastSibling();
}

Routine<> PzuTube::PopRoutine(Ref<PzTube> to) {
    // The model has already lost the units, so the surplus on show is what has to flow.
    const int count = height - int(tube->colors.size());
    const bool middle = std::abs(to->pos.x) < 0.01f;
    // The glass pours away from the middle of the screen and so stands on the inner side of its
    // target. For a target in the middle, the side it comes from decides.
    SetSide(to->pos.x > 0.01f || (middle && tube->pos.x < to->pos.x) ? Side::Right : Side::Left);
    co_await ReadyToPour(to);
    runAfter(0.1, [this] { soundService->PlayFx("water", true); });
    for (int i = 0; i < count; ++i) {
        const Ref<PzuTubeLiquid> top = liquids.back();
        // A full glass that pours two units to the left tips from 60 to 70 and then to 78 degrees;
        // to the right the signs are reversed.
        const float from = degree, target = GetTargetDegree(height) * (side == Side::Right ? -1.f : 1.f);
        co_await top->PlayPop([this, from, target](float v) { SetDegree(lerp(from, target, v)); });
        // The unit leaves the list only once its fill is 0, because each step of the tilt still
        // lays it out.
        liquids.pop_back();
        goPooler->Return(top);
        --height;
    }
    co_await DoneToPour();
}

Routine<> PzuTube::ReadyToPour(Ref<PzTube> to) {
    const bool right = side == Side::Right;
    // `flight` moves relative to the glass's own place, hence the subtraction.
    co_await glide(to->pos - tube->pos + Vec2{right ? -40.f : 40.f, 80}, right ? -60 : 60);
}

Routine<> PzuTube::DoneToPour() { co_await glide({}, 0); }

Routine<> PzuTube::glide(Vec2 to, float toDegree) {
    co_await TweenExtensions::RunEase(
        EaseType::easeInOutQuad, 0.3f,
        [this, to, toDegree, start = flight->anchoredPosition(), from = degree](float v) {
            flight->setAnchoredPosition(lerp(start, to, v));
            SetDegree(lerp(from, toDegree, v));
        });
}

/// The emptier, the further it tips.
float PzuTube::GetTargetDegree(int count) {
    constexpr float degrees[] = {0, 90, 83, 78, 70};
    return count >= 1 && count <= 4 ? degrees[count] : 0;
}

// --- Filling

void PzuTube::PushColors() {
    // A running routine reads the size of the model anew after each unit, so it also picks up a
    // second pour that arrives meanwhile.
    if (!isPushing()) pushRoutine = run(PushRoutine());
}

Routine<> PzuTube::PushRoutine() {
    co_await seconds(0.3);  // the other glass is on its way
    while (height < int(tube->colors.size())) {
        addLiquid(tube->colors[size_t(height++)]);
        ArrangeLiquid();
        // One unit at a time, each as long as one takes to leave the other glass.
        co_await Ref<PzuTubeLiquid>(liquids.back())->PlayPush();
    }
}
