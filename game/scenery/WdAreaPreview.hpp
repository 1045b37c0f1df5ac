#pragma once
#include "engine/scene/SceneNode.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdUnit.hpp"

/// Any area at any hour, for level designers: `--scene=World --area=Act1_2 --hour=23 --seed=5`. Pad, arrow
/// keys and drags move the view, the wheel brings it closer.
class WdAreaPreview : public Component, public WdICamTarget {
  public:
    struct Wish {
        WdAreaKey area;
        int hour = -1;  // of the world's day; -1: as a new world begins
        int seed = 0;   // of the map; 0: another one each time
    };

    /// "Act1_2"; party floors with their kind: "Act101_3_Battle". Throws for anything else.
    static WdAreaKey ReadKey(const std::string& name);
    /// Makes a new world that begins there, in place of all that are saved. The services must be up.
    static void ReadyWorld(const Wish& wish);
    /// From the next load of the world scene on, that scene shows what is wished.
    static void Show(const Wish& wish);

    Vec3 camFocusPos() const override { return node().position(); }
    Vec3 talkBoxPos() const override { return camFocusPos(); }
    void onStart() override;
    void onFrame() override;

  private:
    Routine<> takeOver();
    bool isReady = false;
    Vec2 lastPointer;
    float zoom = 1;
};
