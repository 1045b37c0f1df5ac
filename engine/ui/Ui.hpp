#pragma once
#include "engine/draw/Batch.hpp"
#include "engine/ui/Canvas.hpp"
#include "engine/ui/Pointer.hpp"

/// The user interface as a whole, for the main loop and for who looks after it.
class Ui {
  public:
    /// Units that one pixel of the art kit takes.
    static constexpr float artPixel = 4;

    /// Takes pointer, keys and pad to their receivers. At the start of a frame, after Input::beginFrame().
    static void handleInput();
    /// Brings all rectangles up to date with the screen. Every frame before the camera, and whenever somebody
    /// needs it at once.
    static void layout();
    /// Draws all canvases, in screen pixels.
    static void draw(Batch& batch);

    /// The topmost thing that takes the pointer at this place of the screen, or none.
    static SceneNode* hit(Vec2 screen);
    /// Forgets presses, drags and the focus.
    static void reset();
};

/// The one element that keyboard and pad work on.
class UiFocus {
  public:
    /// Where the move leads, when something is selected.
    enum class Direction { Left, Right, Up, Down };

    static SceneNode* get();
    static void set(SceneNode* node);
    static void clear() { set(nullptr); }
    /// Whether a part of the interface, or something in it, is selected.
    static bool isIn(const SceneNode& part);
    /// To the nearest selectable in that direction.
    static void move(Direction direction);
    static void submit();
    /// At every change, with the rectangle of the selected element or none.
    static inline EventBusTopic<Ref<UiRect>> changed;
};

/// Takes moves for itself while it, or something in it, is selected.
class MoveHandler {
  public:
    virtual ~MoveHandler() = default;
    /// False: the move leads to a neighbour, as ever.
    virtual bool onMove(UiFocus::Direction direction) = 0;
};
