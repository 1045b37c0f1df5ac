/*
 * Builds a complete scene in its constructor: a camera, tile layers cut from a map of text,
 * sprites with shadows, and lamps in the dark. Everything hangs below one root node and is given
 * in tiles from the upper left, which at() turns into world places by flipping y. The nodes belong
 * to the scene, so whoever makes a NightScene clears Scenes afterwards. The camera and the
 * lighting stay reachable for changes.
 */
#pragma once
// A cellar at night: floor and walls, lamps, a hero among enemies.
#include <cstring>

#include "engine/draw/Camera.hpp"
#include "engine/draw/Light2D.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "engine/draw/TileLayer.hpp"
#include "engine/scene/Scenes.hpp"

// layer() takes the width from the first row of the map, so all rows must have the same length.
struct NightScene {
    // '#' rock, '.' floor, 'p' patch, 'r' rug, '~' water
    static inline const std::vector<std::string> map{
        "##############################", "##############################", "##############################",
        "########.........#############", "#####..................#######", "####....................######",
        "####.pp...rrrrrr....ppp..#####", "###.pppp..rrrrrr...ppppp..####", "###..ppp..rrrrrr...pppp...####",
        "###...p...rrrrrr.......~~.####", "####..................~~~~.###", "####..................~~~~.###",
        "#####...##...ppp.......~~.####", "######.####.ppppp...##...#####", "######.#####.ppp..#####.######",
        "###########..pp....###########", "############......############"};

    // Set before the constructor's body runs, because place() hangs every node below it.
    SceneNode* root = Scenes::root().addChild("Night");
    Camera* camera = nullptr;
    Lighting* lighting = nullptr;

    /// Places are in tiles from the upper left, as in the map.
    static Vec2 at(float x, float y) { return {x, -y}; }

    SceneNode* place(const char* name, Vec2 where) {
        SceneNode* node = root->addChild(name);
        node->setPosition(where);
        return node;
    }

    // Sets a tile wherever the sign on the map is one of kinds. The name serves both the node and
    // the tile.
    TileLayer* layer(const char* name, const char* kinds, int order) {
        auto* tiles = place(name, {})->add<TileLayer>();
        tiles->order = order;
        // Row 0 of the map goes to cell row -1, the one just below y = 0. That agrees with at(),
        // where places in row 0 have a y between 0 and -1.
        for (int y = 0; y < int(map.size()); ++y)
            for (int x = 0; x < int(map[0].size()); ++x)
                if (std::strchr(kinds, map[size_t(y)][size_t(x)]))
                    tiles->set(x, -1 - y, RuleTile::find(name));
        return tiles;
    }

    SpriteRenderer* thing(const char* sprite, float x, float y, bool mirrored = false) {
        SceneNode* node = place(sprite, at(x, y));
        // A negative width turns the picture round its own place, so x needs no correction.
        if (mirrored) node->setLocalScale({-1, 1, 1});
        auto* renderer = node->add<SpriteRenderer>();
        renderer->sprite = Sprites::get(sprite);
        return renderer;
    }

    Light2D* light(float x, float y, float size, Color color) {
        auto* light = place("Light", at(x, y))->add<Light2D>();
        light->size = size;
        light->color = color;
        return light;
    }

    void ground() {
        // The floor lies under every sign of the map, so no gap shows at the ragged edges of what
        // comes above it. Higher orders are drawn later. Patch and rug can share -50, since no
        // cell has both signs.
        layer("rootcellars/floor", "#.pr~", -60);
        layer("rootcellars/patch", "p", -50);
        layer("rootcellars/rug", "r", -50);
        layer("rootcellars/shore", "~", -40);
        layer("rootcellars/wall", "#", -30);
    }

    void things() {
        struct Thing {
            const char* sprite;
            float x, y;
            bool mirrored = false;
        };
        const Thing all[] = {
            {"object/226/Idle/0", 11.4f, 3.3f},         {"object/211/Idle/1", 9.5f, 2.6f},
            {"object/211/Idle/0", 15.5f, 2.6f},         {"object/211/Idle/2", 6.5f, 3.6f},
            {"object/211/Idle/0", 20.5f, 3.6f},         {"object/213/Idle/0", 9, 11.6f},
            {"object/213/Idle/1", 17.6f, 11.6f},        {"object/51/Unlock/4", 19, 5.4f},
            {"object/52/Idle/0", 6.6f, 5.4f},           {"deco/rootcellars/shelf", 16.6f, 4.7f},
            {"resource/201/Idle/0", 7.2f, 9.6f},        {"resource/222/Idle/0", 22.6f, 8.4f},
            {"hero/1/Attack1/1", 11.6f, 9.4f},          {"pet/1/Idle/0", 10.2f, 8.6f},
            {"enemy/100/Walk/2", 16.8f, 9.2f, true},    {"enemy/120/Idle/1", 16.4f, 6.9f, true},
            {"enemy/115/Attack1/3", 14.8f, 7.8f, true}, {"enemy/110/Idle/0", 15.8f, 11.2f, true}};
        for (const Thing& t : all) {
            thing(t.sprite, t.x, t.y, t.mirrored);
            // The first letter decides: names that begin with hero, enemy or pet get a shadow,
            // while object, resource and deco get none. Order -1 puts it behind the figures.
            if (std::strchr("hep", t.sprite[0])) thing("ui/shadow/16", t.x, t.y)->order = -1;
        }
        // These repeat the places of four things in the list above. Whoever moves one of those
        // must move its blocker too.
        for (Vec2 p : {Vec2{9, 11.6f}, Vec2{17.6f, 11.6f}, Vec2{7.2f, 9.6f}, Vec2{22.6f, 8.4f}})
            place("Blocker", at(p.x, p.y))->add<LightBlocker>()->size = {0.7f, 0.35f};
    }

    void lights() {
        lighting = place("Lighting", {})->add<Lighting>();
        lighting->order = -10;
        lighting->darknessColor = {0.46f, 0.5f, 0.42f};
        // The lamps sit close to things from the list but not exactly on them: the one at (9, 11)
        // is 0.6 tiles above the thing at (9, 11.6).
        for (Vec2 p : {Vec2{9.5f, 2.8f}, {15.5f, 2.8f}, {6.5f, 3.8f}, {20.5f, 3.8f}, {9, 11}, {17.6f, 11}})
            light(p.x, p.y, 5.25f, {0.75f, 0.55f, 0.24f});
        light(11.6f, 9, 5.6f, {0.42f, 0.36f, 0.22f});
    }

    NightScene() {
        // This comes to (14.72, -8), near the middle of the map. A size of 7.5 is half the height,
        // so 15 tiles fit from top to bottom.
        camera = place("Camera", at((22 + 213.5f) / 16, (8 + 120) / 16.f))->add<Camera>();
        camera->orthographicSize = 7.5f;
        ground();
        things();
        lights();
    }
};
