/*
 * Turns rows of text into a walkable area and steps the movement engine over it. The constructor
 * lays three layers over the same rows, each of which reads its own signs, and then builds the
 * navigation surface from them. Tests add nodes or units and move time on with step() or run().
 * The scene and the clock are global, so one Field has to be gone before the next is made.
 */
#pragma once
// A small area for tests of movement, drawn in text: '#' wall, '.' ground, '=' deck, '~' sea, ' ' nothing.
// The last line lies at y = 0.
#include "engine/motion/Motion.hpp"
#include "engine/scene/Scenes.hpp"

// The rows must not be empty and must be equally long: the width is taken from the first, and
// tileKind() doesn't check its cell.
class DrawnLayer : public Component, public TileShapes {
  public:
    std::vector<std::string> rows;
    std::string open, solid;
    void tileBounds(Cell& low, Cell& high) const override {
        low = {0, 0};
        // Both corners belong to the area, hence the - 1.
        high = {int(rows[0].size()) - 1, int(rows.size()) - 1};
    }
    Kind tileKind(Cell c) const override {
        // Text runs downwards and y upwards: of three rows, y = 0 reads rows[2].
        char sign = rows[rows.size() - 1 - size_t(c.y)][size_t(c.x)];
        return open.find(sign) != std::string::npos    ? Open
               : solid.find(sign) != std::string::npos ? Solid
                                                       : Empty;
    }
};

struct Field {
    Ref<NavSurface> surface;

    explicit Field(const std::vector<std::string>& rows = {}) {
        Time::scale = 1;
        surface = Scenes::root().addChild("Surface")->add<NavSurface>();
        // Without rows there are no layers and nothing is built, just open space.
        if (rows.empty()) return;
        layer("Floor", rows, ".", "~", "Walkable", "Sea");
        layer("Walls", rows, "", "#", "", "");
        layer("Deck", rows, "=", "", "Deck", "");
        surface->build();
    }
    ~Field() {
        surface->removeData();
        Scenes::clear();
    }
    // An empty list of signs matches nothing, so such a layer has no tiles of that kind.
    static void layer(const std::string& name, const std::vector<std::string>& rows, const std::string& open,
                      const std::string& solid, const std::string& openArea, const std::string& solidArea) {
        SceneNode* node = Scenes::root().addChild(name);
        auto* drawn = node->add<DrawnLayer>();
        drawn->rows = rows;
        drawn->open = open;
        drawn->solid = solid;
        auto* collider = node->add<TileCollider>();
        collider->open = openArea;
        collider->solid = solidArea;
    }
    static SceneNode* node(Vec2 at, const std::string& name = "Node") {
        SceneNode* n = Scenes::root().addChild(name);
        n->setPosition(at);
        return n;
    }
    static Agent* unit(Vec2 at, float radius = 0.4f, float speed = 3) {
        SceneNode* n = node(at, "Unit");
        n->add<CircleCollider>()->radius = radius;
        n->add<Body>();
        auto* agent = n->add<Agent>();
        agent->speed = speed;
        return agent;
    }
    static void step(float seconds = 1.0f / 60) {
        // The clock goes first, so that movement and scene both see the new time.
        Time::advance(seconds);
        Motion::step();
        Scenes::frame();
        Scenes::endFrame();
    }
    static void run(float seconds) {
        // Whole steps only: 0.025 seconds are 1.5 steps and give one.
        for (int i = 0; i < int(seconds * 60); ++i) step();
    }
};
