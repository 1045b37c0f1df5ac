#pragma once
#include "engine/ui/Canvas.hpp"

/// The edges of the screen throb while the hero is about to die.
class WdLifeAlert : public Component {
  public:
    void TurnOnLifeAlert();
    void TurnOffLifeAlert();
    void onCreate() override;

  private:
    Routine<> LifeAlertRoutine();
    Ref<Canvas> canvas;
    Ref<CanvasGroup> cg;
    Handle<> colorRoutine;
};
