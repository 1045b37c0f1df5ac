/*
 * Runs the speech balloons: the pooler hands one out, Play sets its colours and name, and an inner
 * routine types each line and waits until it was read. After the last line the balloon returns
 * itself to the pool, which takes it off the pooler's list. Meanwhile onLate keeps it beside its
 * unit in every frame. Taps come in through NextTalk, which only sets a flag that the routine
 * looks at.
 */
#include "game/story/WduTalkBox.hpp"

#include "engine/input/Input.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TypedText.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/Utilities.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/presentation/WdHeroAttachments.hpp"
#include "game/story/WduMonologue.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduTalkBox);
REGISTER(WduTalkBoxPooler);

void WduTalkBox::fields(rec::Fields& v) {
    v("anchor", _anchor)("talker", _talker)("message", _message)("textFitter", _textFitter);
    v("background", _background)("pointer", _pointer)("doneIcon", _doneIcon);
    v("heroBgColor", heroBgColor)("npcBgColor", npcBgColor)("enemyBgColor", enemyBgColor);
    v("brightNameColor", brightNameColor)("darkNameColor", darkNameColor);
    v("offset", offset)("bars", bars);
}

void WduTalkBox::onCreate() {
    canvas = get<Canvas>();
    if (!_textFitter) return;
    // The authored values are kept because showName overwrites those of the fitter. A balloon is
    // used again and again, and adding to the current padding would let it grow with each talker.
    padding = _textFitter->padding;
    minWidth = _textFitter->minWidth;
}

// --- Talking

Routine<> WduTalkBox::Play(Ref<WdUnit> unit, std::string talker, std::string dialog, float speed) {
    this->unit = unit;
    playing = true;
    isShown = false;
    canvas->setEnabled(false);  // until it is in its place
    SetBackgroundColor(*unit);
    // Before SetText, whose RefreshSize needs the padding and least width for this name. Objects
    // speak without a name.
    showName(unit->type() == WdUnitType::Object ? "" : talker);
    SetText("");
    co_await run(speak(talker, dialog, speed));  // the balloon's own: it ends when the balloon is taken back
}

Routine<> WduTalkBox::speak(std::string talker, std::string dialog, float speed) {
    for (const std::string& line : StringUtil::Lines(dialog)) {
        // Cleared for each line, or one tap would turn over all that follow.
        read = false;
        sound = soundService->PlayFx("talk", true);
        co_await PlayTalk(line, speed);
        while (!read) co_await nextFrame();
    }
    goPooler->Return(this);
}

Routine<> WduTalkBox::PlayTalk(std::string talk, float speed) {
    _doneIcon->node().setActive(false);
    done = false;
    co_await TypedText::Write(talk, 1, speed, true, [this](const std::string& text) { SetText(text); });
    // The talking sound ends with the last letter, not when the line is turned over.
    hush();
    co_await seconds(0.1);
    _doneIcon->node().setActive(true);
    co_await seconds(0.2);
    // NextTalk is ignored until now, about 0.3 seconds after the last letter, so a tap meant to
    // hurry the text doesn't skip it.
    done = true;
}

void WduTalkBox::hush() {
    if (sound) sound->Stop();
    sound = nullptr;
}

void WduTalkBox::showName(const std::string& name) {
    _talker->node().setActive(!name.empty());
    _talker->SetText(name);
    const Vec2 size = name.empty() ? Vec2{} : _talker->GetContentSize();
    // Room for the name above the text: a padding of 10 and a name 24 high make 34. Without a name
    // the authored padding comes back.
    _textFitter->padding = padding + Vec2{0, size.y};
    // A short line can't make the balloon narrower than the name.
    _textFitter->minWidth = std::max(minWidth, size.x);
}

void WduTalkBox::SetText(const std::string& text) {
    _message->text = text;
    _textFitter->RefreshSize();
}

void WduTalkBox::SetBackgroundColor(const WdUnit& unit) {
    const bool npc = unit.type() == WdUnitType::Npc, enemy = unit.type() == WdUnitType::Enemy;
    const Color ground = npc ? npcBgColor : enemy ? enemyBgColor : heroBgColor;
    // Units that are neither Npc nor Enemy get the hero's ground with white text; the other two
    // get black text.
    const float shade = npc || enemy ? 0 : 1;
    _background->color = _pointer->color = ground;
    _message->color = _doneIcon->color = {shade, shade, shade, 1};
    _talker->SetColor(shade == 0 ? darkNameColor : brightNameColor);
}

void WduTalkBox::OnGoingIntoPool() {
    // A balloon may be taken back in the middle of a line, before PlayTalk has silenced it.
    hush();
    playing = false;
    if (onReturn) onReturn(*this);
}

// --- Place

void WduTalkBox::onLate() {
    if (!unit) return;
    // Placed before the canvas comes on, so the balloon is never seen where it last stood.
    ArrangePosition();
    if (!playing || isShown) return;
    canvas->setEnabled(true);
    isShown = true;
}

/// He talks about what he holds up: it has to be seen.
static float heldHeight(const Ref<WdUnit>& unit) {
    constexpr float height = 0.6f;
    const Ref<WdHero> hero = WdUnitUtil::ToHero(unit);
    return hero && hero->actor && cast<WdHeroCarry>(hero->actor->carry())->isShown() ? height : 0;
}

Vec2 WduTalkBox::GetTargetPosition() const {
    const Camera& camera = *worldService->presenters->mainCam()->cam;
    const Vec2 screen = Input::screen, head = unit->talkBoxPos().xy();
    const Vec2 at = camera.worldToScreen(head + Vec2{0, heldHeight(unit)}) - screen * 0.5f;
    // From pixels to canvas units: on a screen 1920 wide with a canvas of 960, a point at x = 1440
    // is 480 from the middle and gives 240.
    return at * (App::mainUI->GetSceneOriginSize().x / screen.x);
}

void WduTalkBox::ArrangePosition() {
    if (!unit->core()) return;  // gone: the balloon stays where it was
    const float width = _textFitter->GetSize().x;
    const float reach = _textFitter->GetContentSize().x * 0.4f;
    const Vec2 screen = App::mainUI->GetSceneOriginSize();
    const float half = screen.x / 2;
    const Vec2 at = GetTargetPosition() + offset;
    float x = at.x, tail = 0;
    if (const float over = -half - (at.x - width / 2); over > 0) {
        x += over;
        tail = std::max(-over, -reach);
    }
    // With half = 500, width 300 and reach 100, a head at 420 is 70 over: the balloon moves to 350
    // and the tail 70 to the right, still at the head. At 480 it is 130 over, and the tail stops
    // at 100.
    if (const float over = at.x + width / 2 - half; over > 0) {
        x -= over;
        tail = std::min(over, reach);
    }
    UiRect& pointer = *_pointer->get<UiRect>();
    pointer.setAnchoredPosition({tail, pointer.anchoredPosition().y});
    // Over the tallest heads there is no room: better in the face than out of the picture.
    const float height = _background->get<UiRect>()->anchoredPosition().y + _textFitter->GetContentSize().y;
    const float edge = screen.y / 2 - bars->thickness() - 8;
    // The upper limit is applied last, so it wins where the balloon can't keep both. With a canvas
    // 600 high and bars of 40, edge is 252, and a balloon 120 high goes no higher than 132.
    _anchor->setAnchoredPosition({x, std::min(std::max(at.y, -edge), edge - height)});
}

// --- All balloons

void WduTalkBoxPooler::fields(rec::Fields& v) { v("talkBoxMold", _talkBoxMold); }

void WduTalkBoxPooler::Boot(World& world) {
    _talkBoxMold->node().setActive(false);
    talkBoxes.clear();
    world.eventBus->onAreaStart.Add(this, &WduTalkBoxPooler::OnAreaStart);
}

Ref<WduTalkBox> WduTalkBoxPooler::GetTalkBalloon() {
    const Ref<WduTalkBox> talkBox = goPooler->Get(_talkBoxMold, &node());
    // Set at each handing out, so that talkBoxes loses the balloon however it goes back.
    talkBox->onReturn = [this](WduTalkBox& back) { std::erase(talkBoxes, Ref<WduTalkBox>(&back)); };
    talkBoxes.push_back(talkBox);
    return talkBox;
}

void WduTalkBoxPooler::NextTalk() {
    // A copy, since a balloon that goes back to the pool erases itself from talkBoxes.
    for (const Ref<WduTalkBox>& talkBox : std::vector<Ref<WduTalkBox>>(talkBoxes)) talkBox->NextTalk();
}
