#pragma once
#include "game/app/GoPooler.hpp"
#include "game/app/TextOutFitter.hpp"

/// Where the label's pointer is: UpSide puts the label below the element.
ENUM(PointingDirection, UpSide, DownSide, LeftSide)

/// A bubble of text that points at an element of the user interface and stays inside the screen.
class PointingLabel : public GoItem {
  public:
    Ref<Text> message;
    Ref<TextOutFitterLimit> textFitter;
    Ref<SceneNode> pointer;

    /// Taken below the default layer. Hides by itself after `duration` seconds, unless that is 0.
    static Ref<PointingLabel> Show(const std::string& text, float duration, Ref<UiRect> target, Vec2 offset,
                                   PointingDirection dir);
    void Display(const std::string& text, float duration, Ref<UiRect> target, Vec2 offset,
                 PointingDirection dir);
    void Hide();
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> appear(float duration);
    void Arrange();
    Ref<CanvasGroup> panel;
    Ref<UiRect> rect, target;
    Vec2 offset;
    PointingDirection dir{};
};
