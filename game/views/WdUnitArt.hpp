#pragma once

class Sprite;
class WdUnitActorCore;

/// Gives a core the looks of its thing in the art kit: clips, hit shape, shadow, anchors. What its template
/// sets already stays as it is.
struct WdUnitArt {
    static void dress(WdUnitActorCore& core);
    /// From the feet to the top of what is visible.
    static float height(Sprite& picture);
};
