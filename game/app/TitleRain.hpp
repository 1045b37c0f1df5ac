#pragma once
#include "engine/ui/Graphic.hpp"

/// Rain in front of a picture of the user interface, in its art pixels.
class TitleRain : public Graphic {
  public:
    int drops = 160;    // on a screen 720 units wide and 1280 high
    float speed = 900;  // units a second

    void draw(UiPainter& painter) override;
    void fields(rec::Fields& v) override;
};
