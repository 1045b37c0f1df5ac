/*
 * Runs the mode in which the player picks a cell and confirms or gives up. The work begins and
 * ends the mode and swaps the dashboard out meanwhile; the selector turns pad, touch and drag into
 * moves of a target that its subclass owns; the panel passes confirming and cancelling on to
 * callbacks. Each of the three keeps its own shown flag, so that repeated calls neither register
 * twice nor undo what wasn't done. A new area ends the mode.
 */
#include "game/scenery/WdGroundWork.hpp"

#include "engine/input/Input.hpp"
#include "game/app/Bec.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WdArchitectInputPanel);
CALLABLE(WdArchitectInputPanel, OnClickOK);
CALLABLE(WdArchitectInputPanel, OnClickCancel);

// --- The panel

void WdArchitectInputPanel::Display(Action onOk, Action onCancel) {
    this->onOk = std::move(onOk);
    this->onCancel = std::move(onCancel);
    Display(PopupParam{});
}

void WdArchitectInputPanel::Display(const PopupParam&) {
    node().setActive(true);
    openedAt = Time::real;
    // A second Display replaces the callbacks and the opening time, but the popup is registered
    // once, as Hide removes it once.
    if (!std::exchange(isShown_, true)) App::mainUI->AddPopup(this);
}

bool WdArchitectInputPanel::Hide() {
    if (std::exchange(isShown_, false)) App::mainUI->RemovePopup(this);
    node().setActive(false);
    return true;
}

Routine<> WdArchitectInputPanel::WaitForClose() {
    while (isShown_) co_await nextFrame();
}

void WdArchitectInputPanel::SetOkEnable(bool enable) {
    _ok->interactable = enable;
    _okCanvas->alpha = enable ? 1 : 0.5f;
}

bool WdArchitectInputPanel::MayConfirm() { return Bec::instance.CanEnter("build", 0.5f, "poyo"); }
bool WdArchitectInputPanel::MayGiveUp() { return Bec::instance.Can(); }

/// What opened the panel may have been the first of two presses.
void WdArchitectInputPanel::OnClickOK() {
    // MayConfirm comes last because it has effects: a disabled button or a press that came too
    // early must neither sound nor hold the next one off.
    if (_ok->interactable && Bec::Means(openedAt) && MayConfirm()) onOk();
}

void WdArchitectInputPanel::OnClickCancel() {
    if (MayGiveUp()) onCancel();
}

void WdArchitectInputPanel::onFrame() {
    // With another popup on top, Escape belongs to that one.
    if (isShown_ && Input::wentDown(Key::Escape) && App::mainUI->IsTopPopup(this)) OnClickCancel();
}

void WdArchitectInputPanel::fields(rec::Fields& v) {
    v("_ok", _ok)("_okCanvas", _okCanvas)("_input", _input);
}

// --- The target

void WdGroundSelector::Show(Ref<WdArea> area, std::function<void()> onCancel) {
    this->area = area;
    inputPanel->Display([this] { OnClickOk(); }, std::move(onCancel));
    listen(true);
}

// Aims at the middle of the cell: cell (3, 4) gives (3.5, 4.5). The camera reads focus, so the
// view stays put until this is called, however far the target has moved.
void WdGroundSelector::look() {
    const WdVec cell = target().ToWdVec();
    focus = {cell.x + 0.5f, cell.y + 0.5f, 0};
}

void WdGroundSelector::Follow() {
    look();
    WdCamera::Targets before = worldService->presenters->mainCam()->SetTarget(Ref<WdICamTarget>(this), 0.4f);
    // A second call would get this selector back as the earlier target, and Hide could no longer
    // return the view to where it was.
    if (seenBefore.empty()) seenBefore = std::move(before);  // else it is asked for twice
}

void WdGroundSelector::Hide(float stay) {
    // Boot hides too, before anything was shown; there is nothing to give back then.
    if (!isShown) return;
    if (!seenBefore.empty())
        worldService->presenters->mainCam()->SetTargets(std::exchange(seenBefore, {}), 0.4f, stay);
    tilemap->clear();
    listen(false);
    inputPanel->Hide();
    OnHide();
}

void WdGroundSelector::listen(bool on) {
    // Acts on a change only, so the handlers are never added twice.
    if (std::exchange(isShown, on) == on) return;
    WdInputEvent& input = *worldService->presenters->heroPresenter()->inputEvent;
    inputPanel->_input->onBeginDrag.Switch(on, this, &WdGroundSelector::OnBeginDrag);
    inputPanel->_input->onTouch.Switch(on, this, &WdGroundSelector::OnTouch);
    input.onMove.Switch(on, this, &WdGroundSelector::OnMove);
    input.onDone.Switch(on, this, &WdGroundSelector::OnDone);
    input.onButtonA.Switch(on, this, &WdGroundSelector::OnButtonA);
    input.onButtonB.Switch(on, this, &WdGroundSelector::OnButtonB);
}

void WdGroundSelector::OnMove(Vec3 direction, bool) {
    // The event keeps coming while the pad is held; steps that follow too soon are dropped.
    if (Time::real - lastMove > double(threshold)) {
        lastMove = Time::real;
        const float length = direction.xy().length();
        // A direction of almost no length becomes zero instead of being divided by it.
        const Vec2 normal = length > 1e-5f ? direction.xy() / length : Vec2{};
        moveOnMap(target() + step(normal));
        look();
    }
    threshold = heldThreshold;
}

/// The press that ends the mode is none for the hero.
void WdGroundSelector::OnButtonA(bool) {
    runNextFrame([this] {
        // The mode may have ended in the frame between.
        if (isShown) inputPanel->OnClickOK();
    });
}

void WdGroundSelector::OnBeginDrag(Ref<DragInfo> info) {
    const Vec3 origin = info->anchorWorld;
    if (!takesDrag(origin)) return;
    // Cells are counted from the start of the drag and not from the last event, so fractions don't
    // get lost: from x = 10, a pull of 2 leads to 12 however many events it took. The view follows
    // when the drag is over.
    const WdVecInt anchor = target();
    inputPanel->_input->CaptureDragEvent(
        [this, origin, anchor](Ref<DragInfo> info) {
            const WdVecInt cell = anchor + WdVecInt::From(info->worldPos - origin);
            if (isShown && cell != target()) moveOnMap(cell);
        },
        [this](Ref<DragInfo>) { look(); });
}

void WdGroundSelector::OnTouch(Vec3 place, Vec3) {
    moveOnMap(cellFor(place.xy()));
    look();
}

/// Beyond it there is nothing to see, not even the way back.
void WdGroundSelector::moveOnMap(WdVecInt cell) {
    const WdBluePrint& map = area->bp();
    // On a map 40 wide, x = 45 becomes 39 and x = -1 becomes 0.
    MoveTo({std::clamp(cell.x, 0, map.width - 1), std::clamp(cell.y, 0, map.height - 1)});
}

void WdGroundSelector::fields(rec::Fields& v) {
    v("tilemap", tilemap)("selTile", selTile)("inputPanel", inputPanel);
}

// --- The mode

void WdGroundWork::Boot(World& world) {
    this->world = &world;
    Hide();
    world.eventBus->onResourceBorn.Add(this, &WdGroundWork::OnResource);
    world.eventBus->onResourceDead.Add(this, &WdGroundWork::OnResource);
    world.eventBus->onAreaStart.Add(this, &WdGroundWork::OnAreaStart);
}

// Leaves the dashboard as it is and clears the flag that end() asks for; a mode that has begun
// should be closed through end().
void WdGroundWork::Hide(float stay) {
    isShown = false;
    selector().Hide(stay);
}

void WdGroundWork::begin() {
    // Each begin hides the dashboard once under the key with which end shows it again.
    if (std::exchange(isShown, true)) return;  // asked for twice
    worldService->presenters->ui()->dashboard->Hide(key(), 0.1f);
}

void WdGroundWork::end(float stay) {
    if (!isShown) return;
    worldService->presenters->ui()->dashboard->Show(key(), 0.15f);
    Hide(stay);
}

void WdGroundWork::OnResource(Ref<WdResource>) {
    // A resource that appears or goes may change where something can be placed, so the marks are
    // drawn anew while they are visible.
    if (isShown) selector().RefreshTile();
}

void WdGroundWork::OnAreaStart(WdAreaKey, WdAreaKey, Ref<WdUnit>) { end(); }
