#pragma once
#include <array>

#include "engine/ui/Ui.hpp"
#include "game/app/WdInputService.hpp"

class SoundService;

/// Four corner marks that breathe around what has the focus.
class WduUITargetCore : public Component {
  public:
    Ref<UiRect> parent, rt;
    Ref<UiRect> tl, tr, bl, br;

    void SetTarget(Ref<UiRect> target);
    void fields(rec::Fields& v) override;

  private:
    void CalculateSize();
    void spread(Vec2 half);
    Routine<> UpdateSizeRoutine();
    Routine<> IdleRoutine();
    Ref<UiRect> target;
    Vec2 targetSize;
    Handle<> idleRoutine, updateSizeRoutine;
};

/// Watches what has the focus of keyboard and pad. The frame shows only while one of them is used.
class WduUITarget : public Component {
  public:
    AutoWired<WdInputService> inputService;
    AutoWired<SoundService> soundService;
    Ref<WduUITargetCore> core;
    Ref<SceneNode> currentSelectedSceneNode;
    /// The rectangle that has the focus now, or none.
    EventBusTopic<Ref<UiRect>> onUpdateTarget;

    void SetTarget(Ref<UiRect> target);
    void onStart() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    void OnDeviceChange(WdInputType type);
    void OnUpdateTarget();
};
