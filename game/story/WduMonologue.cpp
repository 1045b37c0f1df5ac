/*
 * Writes a monologue line by line into its own box and moves the black bars of a scene. Play shows
 * the canvas around an inner routine that, for each line, types the text, then waits for Read or
 * for a time limit. The bars work apart from it: Show and Hide each replace the move under way.
 */
#include "game/story/WduMonologue.hpp"

#include "game/app/SoundService.hpp"
#include "game/app/TypedText.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/Utilities.hpp"

REGISTER(WduMonologue);
REGISTER(WduScriptCropBox);

void WduMonologue::fields(rec::Fields& v) {
    v("message", _message)("textFitter", _textFitter)("doneIcon", _doneIcon);
}

void WduMonologue::onCreate() {
    canvas = get<Canvas>();
    canvas->setEnabled(false);
}

Routine<> WduMonologue::Play(std::string dialog, float speed, bool waits) {
    isPlaying = true;
    // Emptied before the canvas comes on, so that the last text doesn't flash up.
    SetText("");
    canvas->setEnabled(true);
    // A routine of its own, so that Close can stop the talking alone and leave the clean-up to
    // Play.
    speech = run(speak(std::move(dialog), speed, waits));
    co_await speech;
    canvas->setEnabled(false);
    isPlaying = false;
}

/// Seconds. Signs that say more than a letter have more bytes.
static double timeToRead(const std::string& line) { return 1 + double(line.size()) / 20; }

Routine<> WduMonologue::speak(std::string dialog, float speed, bool waits) {
    for (const std::string& line : StringUtil::Lines(dialog)) {
        read = false;
        const GoItemRef<GoSfx> sound = soundService->PlayFx("talk", true);
        co_await PlayTalk(line, speed);
        if (sound) sound->Stop();
        // Counted from when the line is written out: 40 bytes stay for 1 + 2 = 3 seconds. Read can
        // still end the wait sooner.
        const double end = waits ? INFINITY : Time::now + timeToRead(line);
        while (!read && Time::now < end) co_await nextFrame();
    }
    co_await seconds(0.25);
}

Routine<> WduMonologue::PlayTalk(std::string talk, float speed) {
    _doneIcon->node().setActive(false);
    isDone = false;
    co_await TypedText::Write(talk, 2, speed, true, [this](const std::string& text) { SetText(text); });
    co_await seconds(0.1);
    _doneIcon->node().setActive(true);
    co_await seconds(0.5);
    // Read has no effect before this, so a tap during the typing can't skip the line.
    isDone = true;
}

void WduMonologue::SetText(const std::string& text) {
    _message->text = text;
    _textFitter->RefreshSize();
}

// --- Bars

namespace {
constexpr float outside = -150;
}

void WduScriptCropBox::fields(rec::Fields& v) { v("top", top)("bottom", bottom); }

void WduScriptCropBox::onCreate() {
    canvas = get<Canvas>();
    canvas->setEnabled(false);
}

void WduScriptCropBox::Show(int size, float duration) {
    moveRoutine.stop();
    canvas->setEnabled(true);
    isShown = true;
    const float height = App::mainUI->GetSceneSize().y;
    // For a height of 1080 and a size of 800, freePart is 0.74 and each bar reaches 140 into the
    // picture. A size above the height counts as 1.
    freePart = std::min(1.f, float(size) / height);
    moveRoutine = run(MoveRoutine(duration, (height - float(size)) * 0.5f, false));
}

void WduScriptCropBox::Hide(float duration) {
    // Show does the same, or else an unfinished Hide would switch the canvas off under the new
    // bars.
    moveRoutine.stop();
    isShown = false;
    freePart = 1;
    moveRoutine = run(MoveRoutine(duration, outside, true));
}

Routine<> WduScriptCropBox::MoveRoutine(float duration, float to, bool leave) {
    // Starting from where the bars are now lets an interrupted move turn round without a jump.
    const Vec2 fromTop = top->anchoredPosition(), fromBottom = bottom->anchoredPosition();
    co_await TweenExtensions::RunEase(EaseType::easeOutQuad, duration, [=, this](float value) {
        const float v = std::clamp(value, 0.f, 1.f);
        top->setAnchoredPosition(fromTop + (Vec2{0, -to} - fromTop) * v);
        bottom->setAnchoredPosition(fromBottom + (Vec2{0, to} - fromBottom) * v);
    });
    if (leave) canvas->setEnabled(false);
}
