#pragma once
#include "engine/scene/SceneNode.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdUnit.hpp"

/// Any area at any hour, for level designers: `--area=Act1_2 --hour=23 --seed=5`. Pad, arrow keys and drags
/// move the view, the wheel brings it closer.
class WdAreaPreview : public Component, public WdICamTarget {
  public:
    struct Wish {
        WdAreaKey key;
        int hour = -1;  // of the world's day; -1: as a new world begins
        int seed = 0;   // of the map; 0: another one each time
        float zoom = 1;

        /// One option from the command line; answers what is wrong with it.
        std::string Read(const std::string& option, const std::string& value);
    };

    /// "Act1_2"; party floors with their kind: "Act101_3_Battle". Throws for anything else.
    static WdAreaKey ReadKey(const std::string& name);
    /// Makes a new world that begins there, in place of all that are saved. The services must be up.
    static void ReadyWorld(const Wish& wish);
    /// The story doesn't begin by itself: its scenes hold the world that somebody wants to try.
    static void ForgetScenes();
    /// The world scene will show it.
    static void Show(const Wish& wish);
    /// For the data of trials: the player's own stay as they are.
    static std::string dataFolder();

    float zoom = 1;
    Vec3 camFocusPos() const override { return node().position(); }
    Vec3 talkBoxPos() const override { return camFocusPos(); }
    void onStart() override;
    void onFrame() override;

  private:
    Routine<> takeOver();
    bool isReady = false;
    Vec2 lastPointer;
};
