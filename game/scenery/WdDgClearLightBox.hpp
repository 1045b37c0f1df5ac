#pragma once
#include "engine/draw/SpriteRenderer.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/WdAreaKey.hpp"

class SoundService;
class WdEnemy;
class WdUnit;
class World;
class WorldService;

/// Floats and glimmers.
class WdDgClearLight : public Component {
  public:
    Ref<SpriteRenderer> rd;
    Vec3 anchor;

    void Show();
    void onCreate() override;

  private:
    Routine<> PlayRoutine();
    Handle<> playRoutine;
};

/// Lights in a corner of the screen: nothing is left to fight on this floor.
class WdDgClearLightBox : public Component {
    AutoWired<WorldService> worldService;
    AutoWired<SoundService> soundService;

  public:
    Ref<SceneNode> body;  // authored: holds the lights
    std::vector<Ref<WdDgClearLight>> lights;
    Ref<World> world;
    float refreshRemain = 0;  // seconds until the area is asked; 0: not at all
    bool isShown = false;

    void Boot(World& world);
    void Refresh();
    void Show();
    void Hide();
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { Hide(); }
    void OnEnemyDead(Ref<WdEnemy> enemy) { refreshRemain = 0.25f; }

    void onCreate() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;
};
