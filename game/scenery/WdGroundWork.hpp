#pragma once
// What building and laying tiles in the village have in common: a mode in which the player moves a target
// from cell to cell, with pad, keys or finger, and then confirms or gives up.
#include "engine/draw/TileLayer.hpp"
#include "engine/ui/Button.hpp"
#include "engine/ui/Canvas.hpp"
#include "game/app/IPopupPanel.hpp"
#include "game/area/WdArea.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/presentation/WdInputListener.hpp"
#include "game/world/WorldService.hpp"

class WduDashboard;

/// Confirms and gives up; counts as an open popup meanwhile.
class WdArchitectInputPanel : public Component, public IPopupPanel {
  public:
    using Action = std::function<void()>;
    Ref<Button> _ok;
    Ref<CanvasGroup> _okCanvas;
    Ref<WdInputListener> _input;

    void Display(Action onOk, Action onCancel);
    void SetOkEnable(bool enable);
    // Whatever the player confirms or gives up with
    void OnClickOK();
    void OnClickCancel();

    Canvas* canvas() const override { return get<Canvas>(); }
    UiRect* rt() const override { return get<UiRect>(); }
    bool isShown() const override { return isShown_; }
    void Display(const PopupParam& param) override;
    bool Hide() override;
    void Refresh() override {}
    Component& GetMono() override { return *this; }
    Routine<> WaitForClose() override;
    void OnBack() override {}
    void OnTop() override {}
    void OnNavigate(Ref<UiRect> item) override {}
    int GetKey() const override { return 0; }
    void onFrame() override;
    void fields(rec::Fields& v) override;

  protected:
    // Make the sound, and hold a second press off
    virtual bool MayConfirm();
    virtual bool MayGiveUp();

  private:
    Action onOk, onCancel;
    bool isShown_ = false;
    double openedAt = 0;
};

/// Marks the cells and moves the target. The camera looks at it, but stands still while it is dragged.
class WdGroundSelector : public Component, public WdICamTarget {
  protected:
    AutoWired<WorldService> worldService;

  public:
    Ref<TileLayer> tilemap;
    Ref<RuleTile> selTile;  // where something may go
    Ref<WdArchitectInputPanel> inputPanel;
    Ref<WdArea> area;

    /// The view stays for so many seconds.
    void Hide(float stay = 0);
    virtual void RefreshTile() = 0;
    Vec3 camFocusPos() const override { return focus; }
    Vec3 talkBoxPos() const override { return focus; }
    void fields(rec::Fields& v) override;

  protected:
    void Show(Ref<WdArea> area, std::function<void()> onCancel);
    /// Once the target has its place.
    void Follow();
    virtual void OnHide() = 0;
    /// False: pad steps and drags don't move it there.
    virtual WdVecInt target() const = 0;
    virtual void MoveTo(WdVecInt cell) = 0;
    virtual WdVecInt step(Vec2 direction) const = 0;
    virtual bool takesDrag(Vec3 from) const { return true; }
    /// Where the target goes when the player taps this place.
    virtual WdVecInt cellFor(Vec2 place) const = 0;
    virtual void OnClickOk() = 0;
    float heldThreshold = 0.25f;  // seconds between two steps of a pad that is held

  private:
    void listen(bool on);
    void look();
    void OnMove(Vec3 direction, bool canMove);
    void OnDone(bool canMove) { threshold = 0.25f; }
    void OnButtonA(bool canMove);
    void OnButtonB(bool canMove) { inputPanel->OnClickCancel(); }
    void OnBeginDrag(Ref<DragInfo> info);
    void OnTouch(Vec3 place, Vec3 screen);
    void moveOnMap(WdVecInt cell);

    bool isShown = false;
    float threshold = 0.125f;
    double lastMove = 0;
    Vec3 focus;
    WdCamera::Targets seenBefore;
};

/// Starts the mode and ends it.
class WdGroundWork : public Component {
  protected:
    AutoWired<WorldService> worldService;

  public:
    bool isShown = false;
    void Boot(World& world);
    void Hide(float stay = 0);

  protected:
    WdGroundSelector& selector() const { return need(get<WdGroundSelector>()); }
    /// The HUD goes away under this key.
    virtual std::string key() const = 0;
    void begin();
    void end(float stay = 0);
    Ref<World> world;

  private:
    void OnResource(Ref<WdResource> resource);
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate);
};
