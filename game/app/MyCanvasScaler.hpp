#pragma once
#include "engine/ui/Canvas.hpp"

/// Fits the user interface to the window: 720 units wide and 1280 high at least. The ordinary parts of a
/// scene stay in a column in the middle, at most 720 wide.
class MyCanvasScaler : public Component {
  public:
    Ref<Canvas> canvas;
    Ref<UiRect> defaultUI;
    float minWidth = 720, maxWidth = 720, minHeight = 1280, maxHeight = 1400;
    /// On tall screens the column leaves free only this much above and below.
    bool overMax = false;
    float safeOverMax = 40;
    EventBusTopic<> onChangeOrientation;
    /// The one made last.
    static inline Ref<MyCanvasScaler> main;

    void Refresh();
    /// Of the column, in units.
    Vec2 GetCropSize();
    /// Of the whole screen, in units.
    Vec2 GetOriginSize();
    /// Units a screen pixel.
    float GetScale();
    /// The same for a screen of any size.
    static float ScaleOf(Vec2 screen, Vec2 least = {720, 1280}) {
        return std::max(least.x / screen.x, least.y / screen.y);
    }

    void onCreate() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    float cutoutRoom(float scaler) const;
    Vec2 cropSize, originSize, last;  // last: the screen in pixels
    bool portrait = true;
};
