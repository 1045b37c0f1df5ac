/*
 * Shows a lesson with its picture and notes in the history that it was read. The parameter picks a
 * row of the lesson table; OnDisplay keeps its type, and the texts, buttons and history entry
 * follow from that. The buttons close the popup through WduPopup::Hide, because its own Hide does
 * nothing. One lesson is a question about shadows and has yes and no in place of the close button.
 * A second popup follows one of the lessons and closes itself.
 */
#include "game/progression/WduTutorialPopups.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduTutorialMessage.hpp"

REGISTER(WduTutorialPopup);
REGISTER(WduTutorialMessagePopup);
CALLABLE(WduTutorialPopup, OnClickRead);
CALLABLE(WduTutorialPopup, OnClickYes);
CALLABLE(WduTutorialPopup, OnClickNo);

namespace {
// `image` is an index into the popup's `images`, `text` a key of the string bundle.
struct Lesson {
    WdActionHistoryType type;
    size_t image;
    const char* text;
    bool hint;  // how to act comes first
};
// Pictures and texts are numbered apart from the rows: the Deck lesson has picture 3 but text 4. A
// new row needs its picture at that index in `images`.
const Lesson lessons[] = {{WdActionHistoryType::BasicTutorial1, 0, "tutorial.snap.1", true},
                          {WdActionHistoryType::BasicTutorial2, 1, "tutorial.snap.2", false},
                          {WdActionHistoryType::BasicTutorial3, 2, "tutorial.snap.3", true},
                          {WdActionHistoryType::BasicTutorial5, 4, "tutorial.snap.5", false},
                          {WdActionHistoryType::Deck, 3, "tutorial.snap.4", false}};

// Gives null both for a parameter of another type and for a type without a lesson. The result
// points into the static table, so it outlives the parameter.
const Lesson* lessonOf(const PopupParam& param) {
    const auto* type = std::any_cast<WdActionHistoryType>(&param);
    for (const Lesson& lesson : lessons)
        if (type && lesson.type == *type) return &lesson;
    return nullptr;
}
}  // namespace

void WduTutorialPopup::onStart() {
    inputService->onDeviceChange.Add(this, &WduTutorialPopup::OnDeviceChange);
}

// OnDisplay uses the lesson without a check, so a parameter that has none must be refused here.
bool WduTutorialPopup::Accepts(const PopupParam& param) const { return lessonOf(param); }

void WduTutorialPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    const Lesson& lesson = *lessonOf(param);
    // Set before anything below, since asks() and Refresh() both read it.
    type = lesson.type;
    snapImage->sprite = images.at(lesson.image);
    rt()->setSize({rt()->size().x, asks() ? 680.f : 580.f});
    Refresh();
    btnClose->node().setActive(!asks());
    btnYes->node().setActive(asks());
    btnNo->node().setActive(asks());
}

void WduTutorialPopup::Refresh() {
    const Lesson* lesson = lessonOf(type);
    // The device may change before a lesson was ever displayed; `type` then has its default value,
    // which needs no lesson.
    if (!lesson) return;
    desc->text = (lesson->hint ? WduTutorialMessage::Hint() + "\n\n" : "") + sbService->Get(lesson->text);
}

void WduTutorialPopup::OnSelect() { (asks() ? btnYes : btnClose)->select(); }

// Reached by each way of closing, so a lesson counts as read whatever was answered.
void WduTutorialPopup::OnHide() {
    WduPopup::OnHide();
    historyService->AddActionHistory(type);
}

// While an alert is up, going back isn't meant for this popup. On the question about shadows it
// closes without an answer and leaves the setting as it was.
void WduTutorialPopup::OnAndroidBack() {
    if (!App::mainUI->currentCommonAlert) OnClickRead();
}

// The message opens after the lesson has really closed, and after the second basic lesson alone.
void WduTutorialPopup::OnClickRead() {
    if (Bec::instance.Can() && WduPopup::Hide() && type == WdActionHistoryType::BasicTutorial2)
        worldService->presenters->popups()->OpenPopup(WduPopupType::TutorialMessage);
}

void WduTutorialPopup::OnClickYes() {
    if (MayTake() && WduPopup::Hide()) setShadows(true);
}

void WduTutorialPopup::OnClickNo() {
    if (MayTake()) run(refuseShadows());
}

// The popup stays open beneath the alert. The setting is stored and the popup closed once the
// alert is done with.
Routine<> WduTutorialPopup::refuseShadows() {
    co_await App::mainUI->ShowAlertKey("tutorial.snap.5.no", AlertBoxType::Ok);
    setShadows(false);
    WduPopup::Hide();
}

void WduTutorialPopup::setShadows(bool on) {
    settingService->value->shadowEffect = on;
    settingService->Sync(true);
}

void WduTutorialPopup::fields(rec::Fields& v) {
    v("snapImage", snapImage)("desc", desc)("images", images)("btnClose", btnClose)("btnYes", btnYes)("btnNo",
                                                                                                      btnNo);
}

// Doesn't call the base method, so it has to activate the node itself. The world is set to Play,
// and after 3 seconds the message hides.
void WduTutorialMessagePopup::OnDisplay(const PopupParam&) {
    node().setActive(true);  // without the black panel
    world()->SetState(WorldState::Play, "TutorialMessage");
    runAfter(3, [this] { Hide(); });
}

void WduTutorialMessagePopup::Show() {
    WduPopup::Show();
    App::mainUI->RemovePopup(this);  // those hold the hero
}
