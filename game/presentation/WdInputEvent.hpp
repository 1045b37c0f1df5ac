#pragma once
#include "engine/core/EventBusTopic.hpp"
#include "engine/core/Vec.hpp"

/// What the player did with pad, keys and finger, for everybody who acts on it. `canMove`: the hero may be
/// steered now. Only the hero presenter fires.
struct WdInputEvent : Object {
    EventBusTopic<Vec3, bool> onMove;  // where to, canMove
    EventBusTopic<bool> onDone, onButtonA, onButtonB, onButtonX, onButtonY, onButtonMenu;

    void FireOnMove(Vec3 to, bool canMove) { onMove.Fire(to, canMove); }
    void FireOnDone(bool canMove) { onDone.Fire(canMove); }
    void FireOnButtonA(bool canMove) { onButtonA.Fire(canMove); }
    void FireOnButtonB(bool canMove) { onButtonB.Fire(canMove); }
    void FireOnButtonX(bool canMove) { onButtonX.Fire(canMove); }
    void FireOnButtonY(bool canMove) { onButtonY.Fire(canMove); }
    void FireOnButtonMenu(bool canMove) { onButtonMenu.Fire(canMove); }
};
