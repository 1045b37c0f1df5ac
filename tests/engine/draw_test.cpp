/*
 * Draws tiny scenes offscreen and compares single pixels, the order of drawing or the state of
 * components with exact values. The fixture opens a fresh window and scene for each test, since
 * both are global. show() puts a picture into the scene, square() supplies one whose blue corner
 * reveals its direction, and pixel() reads the result as text. Tests that concern the interface
 * hook their own drawing into Renderer::drawInterface.
 */
#include <gmock/gmock.h>

#include "engine/draw/MeshRenderer.hpp"
#include "engine/draw/Particles.hpp"
#include "engine/draw/Renderer.hpp"
#include "engine/draw/Silhouette.hpp"
#include "engine/draw/Stage.hpp"
#include "engine/draw/Trail.hpp"
#include "engine/input/Input.hpp"
#include "tests/engine/NightScene.hpp"

using testing::ElementsAre;

/// A window of 96 x 96 pixels that shows 2 x 2 world units: an art pixel is 3 x 3 pixels.
class Draw : public testing::Test {
  protected:
    void SetUp() override {
        Renderer::stop();  // other tests leave theirs open
        ASSERT_TRUE(Renderer::start({.width = 96, .height = 96, .offscreen = true}));
        Scenes::startNew();
        camera = add("Camera")->add<Camera>();
        // The size is half the height, so 96 pixels show 2 units and one unit is 48 pixels.
        camera->orthographicSize = 1;
    }
    void TearDown() override {
        // By now the test's local variables are gone, and the function may still refer to them.
        Renderer::drawInterface = nullptr;
        Scenes::clear();
        Renderer::stop();
    }

    SceneNode* add(const char* name, Vec2 at = {}, SceneNode* parent = nullptr) {
        SceneNode* node = (parent ? parent : &Scenes::root())->addChild(name);
        node->setLocalPosition(at);
        return node;
    }
    SpriteRenderer* show(const Ref<Sprite>& sprite, Vec2 at = {}, int order = 0,
                         SceneNode* parent = nullptr) {
        auto* r = add("Sprite", at, parent)->add<SpriteRenderer>();
        r->sprite = sprite;
        r->order = order;
        return r;
    }
    /// 4 x 4 pixels with one clear pixel around: the lower left one blue, all others orange.
    static Ref<Sprite> square() {
        // The clear border leaves room for an outline. With the picture in the middle, its 4 x 4
        // pixels cover -2 to 1 on both axes.
        auto texture = make<Texture>(6, 6);
        for (int i = 0; i < 16; ++i)
            texture->set(1 + i % 4, 1 + i / 4, i ? Color{1, 0.6f, 0} : Color{0, 0, 1});
        return Sprite::of(texture);
    }
    /// Colour of the art pixel that has its lower left corner at (x, y) from the middle, as #RRGGBB.
    static std::string pixel(const Renderer::Picture& p, int x, int y) {
        // The + 1 takes the middle of the 3 x 3 pixels. For (-2, -2) that is (43, 43).
        Color c = p.at(48 + x * 3 + 1, 48 + y * 3 + 1);
        char text[8];
        std::snprintf(text, sizeof text, "%02X%02X%02X", int(c.r * 255 + 0.5f), int(c.g * 255 + 0.5f),
                      int(c.b * 255 + 0.5f));
        return text;
    }

    Camera* camera = nullptr;
};

TEST_F(Draw, whoIsHiddenShowsAnOutline) {
    SpriteRenderer* somebody = show(square());
    auto* silhouette = somebody->node().add<Silhouette>();
    silhouette->picture = somebody;
    auto rim = [] {
        // 60 pictures of 1/60 second give the outline one second of real time to appear or fade.
        for (int i = 0; i < 60; ++i) Time::realDt = 1.f / 60, Renderer::picture();  // it comes softly
        // This is the first pixel to the right of the figure, where its outline would be.
        return pixel(Renderer::picture(), 2, 1);
    };
    EXPECT_EQ(rim(), "000000");
    auto wall = make<Texture>(16, 16);
    for (int i = 0; i < 256; ++i) wall->set(i % 16, i / 16, {0, 0.2f, 0});
    // The lower of two things with the same order is in front, so a wall at -0.1 hides a figure at
    // 0.
    SpriteRenderer* front = show(Sprite::of(wall), {0, -0.1f});
    EXPECT_EQ(rim(), "FFFFFF");
    SpriteRenderer* blind = show(Sprite::of(wall), {0, -0.1f}, View::blind);
    EXPECT_EQ(rim(), "003300");
    blind->setEnabled(false);
    front->node().setLocalPosition({0, 0.1f});  // he steps before it
    EXPECT_EQ(rim(), "003300");
    // The wall is in front again, this time by its order, and still no outline shows until under
    // is raised to that order.
    front->order = 12;  // a blast, under which one of a crowd may vanish
    EXPECT_EQ(rim(), "003300");
    silhouette->under = 12;
    EXPECT_EQ(rim(), "FFFFFF");
}

TEST_F(Draw, looksOfASprite) {
    camera->clearColor = {0, 0.2f, 0, 1};
    SpriteRenderer* r = show(square());
    auto colours = [&] {
        auto p = Renderer::picture();  // blue pixel, orange pixel, beside it, outside
        return std::vector{pixel(p, -2, -2), pixel(p, 1, 1), pixel(p, 2, 1), pixel(p, 4, 1)};
    };
    EXPECT_THAT(colours(), ElementsAre("0000FF", "FF9900", "003300", "003300"));
    // Both colours multiply the picture. Orange (1, 0.6, 0) becomes (3, 0.3, 0), which is drawn as
    // FF4D00.
    r->color = {3, 0.5f, 1, 1};  // values above 1 are kept, and clamped when drawn
    r->material.color = {1, 1, 0.2f, 1};
    EXPECT_THAT(colours(), ElementsAre("000033", "FF4D00", "003300", "003300"));
    r->color = {1, 1, 1, 1};
    r->material = {};
    // The tint is added: blue (0, 0, 1) becomes (0, 0.4, 1.2), drawn as 0066FF. Clear pixels stay
    // clear.
    r->material.tint = {0, 0.4f, 0.2f};
    EXPECT_THAT(colours(), ElementsAre("0066FF", "FFFF33", "003300", "003300"));
    r->material = {};
    // The outline is one art pixel wide: x = 2 turns white, x = 4 doesn't.
    r->material.outlineColor = {1, 1, 1, 1};
    EXPECT_THAT(colours(), ElementsAre("0000FF", "FF9900", "FFFFFF", "003300"));
    r->material = {};
    // Half of orange and half of the background (0, 0.2, 0) make (0.5, 0.4, 0), which is 806600.
    r->color.a = 0.5f;
    EXPECT_THAT(colours(), ElementsAre("001980", "806600", "003300", "003300"));
    r->color = {1, 1, 1, 1};
    r->node().setLocalScale({-1, 1, 1});  // mirrored: the blue pixel is at the right
    EXPECT_EQ(pixel(Renderer::picture(), 1, -2), "0000FF");
    // Pictures stay on whole art pixels while the camera moves by pixels of the screen.
    r->node().setLocalPosition({0.03f, 0});
    camera->node().setLocalPosition({1 / 48.f, 0});
    Renderer::Picture p = Renderer::picture();
    // The sprite's 0.03 is less than half an art pixel and falls away, while the camera's 1/48 is
    // one pixel of the screen. The blue art pixel thus moves from columns 51 to 53 to columns 50
    // to 52.
    EXPECT_EQ(p.at(48 + 3 - 1, 43).b, 1);
    EXPECT_EQ(p.at(48 + 6 - 1, 43).b, 0);
}

TEST_F(Draw, whatIsInFront) {
    // Joins the names from back to front, in the order in which the stage would draw them.
    auto names = [&] {
        View view;
        view.area = {-20, -20, 40, 40};
        Stage::collect(view);
        std::string all;
        for (const View::Item& i : view.items) all += i.drawable->node().name;
        return all;
    };
    auto put = [&](const char* name, Vec2 at, int order, SceneNode* parent = nullptr) {
        SpriteRenderer* r = show(Sprites::white(), at, order, parent);
        r->node().name = name;
        return &r->node();
    };
    put("a", {0, 1}, 0);
    put("b", {0, -1}, 0);
    put("c", {0, 5}, 1);
    put("d", {0, -9}, -1);
    // The order decides first, then the height: d has the lowest order, and a lies higher than b
    // and so behind it.
    EXPECT_EQ(names(), "dabc");
    // The parts of a group have one place, whatever their own height and order.
    SceneNode* hero = add("hero", {0, 0});
    hero->add<SortingGroup>();
    // Outside the group x would come last, with an order of 5. Inside, the hero's height of 0
    // places both parts between a and b, and their own orders merely sort them among themselves.
    put("x", {0, 3}, 5, hero);
    SceneNode* y = put("y", {0, -3}, -5, hero);
    EXPECT_EQ(names(), "dayxbc");
    hero->get<SortingGroup>()->order = 10;
    EXPECT_EQ(names(), "dabcyx");
    // Without the group y counts by its own order of -5 and goes to the very back.
    y->setParent(&Scenes::root());
    EXPECT_EQ(names(), "ydabcx");
    hero->setActive(false);
    EXPECT_EQ(names(), "ydabc");
}

TEST_F(Draw, fewerPixelsFillTheWindow) {
    show(square());
    Renderer::drawInterface = [](Batch& batch) {
        batch.fill({}, {0, 0, Input::screen.x / 4, Input::screen.y}, {0, 0, 1, 1});
    };
    const auto whole = Renderer::picture().pixels;
    // The screen shrinks from 96 to 32 pixels a side. The bar is a quarter of whatever the screen
    // is, 24 pixels and then 8, and the finished picture must be the same.
    Input::screen = Renderer::size() / 3;
    EXPECT_EQ(Renderer::picture().pixels, whole);
}

TEST_F(Draw, tilesJoinTheirNeighbours) {
    auto* layer = add("Tiles")->add<TileLayer>();
    Ref<RuleTile> rug = RuleTile::find("rootcellars/rug"), wall = RuleTile::find("rootcellars/wall");
    ASSERT_TRUE(rug && wall && !RuleTile::find("rootcellars/nothing"));
    // Names the picture that the tile's rules choose when just rugs count as neighbours. The place
    // must hold a tile.
    auto shown = [&](int x, int y) {
        const TileRule* rule =
            layer->get(x, y)->match([&](int dx, int dy) { return layer->get(x + dx, y + dy) == rug; });
        return rule ? rule->sprites[0]->name : "";
    };
    layer->set(-1, 0, rug);
    std::string alone = shown(-1, 0);
    layer->set(0, 0, rug);
    EXPECT_NE(shown(-1, 0), alone);
    // A wall is no rug, so the tile looks as it did when it stood alone.
    layer->set(0, 0, wall);
    EXPECT_EQ(shown(-1, 0), alone);

    Cell low, high;
    // Both corners are cells that hold a tile.
    layer->tileBounds(low, high);
    EXPECT_EQ(low, (Cell{-1, 0}));
    EXPECT_EQ(high, (Cell{0, 0}));
    EXPECT_EQ(layer->tileKind({0, 0}), TileShapes::Solid);
    EXPECT_EQ(layer->tileKind({-1, 0}), TileShapes::Open);
    EXPECT_EQ(layer->tileKind({1, 0}), TileShapes::Empty);
    layer->set(0, 0, nullptr);
    EXPECT_EQ(layer->tileKind({0, 0}), TileShapes::Empty);

    // Pictures are tiles too: one by its name, one that moves by its clip.
    EXPECT_EQ(RuleTile::find("deco/village/willow")->output, TileOutput::Single);
    EXPECT_EQ(RuleTile::find("deco/village/puddle/Play")->output, TileOutput::Animation);
}

TEST_F(Draw, worldAndScreen) {
    Renderer::resize(200, 100);
    Input::beginFrame();
    camera->node().setLocalPosition({10, 20, -5});
    camera->orthographicSize = 5;
    // 100 pixels show 10 units, so one unit is 10 pixels and the view reaches from (0, 15) to (20,
    // 25). The camera's z plays no part.
    EXPECT_EQ(camera->worldToScreen({10, 20}), (Vec2{100, 50}));
    EXPECT_EQ(camera->worldToScreen({0, 15}), (Vec2{0, 0}));
    EXPECT_EQ(camera->screenToWorld({200, 100}), (Vec2{20, 25}));
    camera->viewport = {0.5f, 0, 0.5f, 1};
    // The right half of the window is 100 x 100 pixels and shows 10 x 10 units, with the camera's
    // place in its middle at 150.
    EXPECT_EQ(camera->worldToScreen({10, 20}), (Vec2{150, 50}));
    EXPECT_EQ(camera->screenToWorld({100, 0}), (Vec2{5, 15}));
    EXPECT_EQ(Camera::main(), camera);
    camera->viewport = {0, 0, 1, 1};
    camera->clearColor = {1, 0, 0, 1};
    EXPECT_EQ(Renderer::picture().at(199, 99), (Color{1, 0, 0, 1}));  // the window grew, and the picture too
}

TEST_F(Draw, darknessAndLight) {
    auto* lighting = add("Lighting")->add<Lighting>();
    lighting->darknessColor = {0.2f, 0.2f, 0.4f};
    camera->clearColor = {1, 1, 1, 1};
    // This one isn't lit, so it keeps its white in the dark.
    show(Sprites::white(), {-0.5f, 0})->material.lit = false;
    auto* light = add("Light", {0.75f, 0})->add<Light2D>();
    light->size = 0.5f;
    light->color = {1, 0.5f, 0, 1};
    using enum Renderer::Fineness;
    for (auto fineness : {Coarse, Art, Screen}) {
        Renderer::fineness = fineness;
        auto p = Renderer::picture();
        // White times the darkness (0.2, 0.2, 0.4) is 333366. The lamp, 0.75 units away with a
        // size of 0.5, doesn't reach this pixel.
        EXPECT_EQ(pixel(p, 0, 8), "333366");
        EXPECT_EQ(pixel(p, -8, 0), "FFFFFF");
        EXPECT_GT(p.at(84, 48).r, 0.9f);
    }
    lighting->setEnabled(false);
    EXPECT_EQ(pixel(Renderer::picture(), 0, 8), "FFFFFF");
    // White has no colour to lose, so the filter alone shows: 2.83 is clamped to FF and 0.5
    // becomes 80.
    camera->colorFilter = {2.83f, 0.5f, 1, 1};
    camera->saturation = -100;
    EXPECT_EQ(pixel(Renderer::picture(), 0, 8), "FF80FF");
}

TEST_F(Draw, masksOfTheInterface) {
    camera->node().setActive(false);
    Renderer::drawInterface = [](Batch& batch) {
        float half = std::sqrt(0.5f);
        batch.pushClip({half, half, -half, half, 48, 48}, {-20, -20, 40, 40});  // stands on a corner
        batch.fill({}, {0, 0, 96, 96}, {1, 0, 0, 1});
        // A second clip narrows the first: green is left just where the right half and the tilted
        // square overlap.
        batch.pushClip({}, {48, 0, 48, 96});
        batch.fill({}, {0, 0, 96, 96}, {0, 1, 0, 1});
        batch.popClip();
        batch.popClip();
        batch.fill({}, {0, 0, 4, 4}, {0, 0, 1, 1});
    };
    auto p = Renderer::picture();
    // The corners of the tilted square are 28.3 pixels from the middle. (24, 48) is 24 away along
    // the axis and inside, while (30, 30) is 18 off both ways, 36 in sum, and outside.
    EXPECT_EQ(p.at(24, 48).r, 1);
    EXPECT_EQ(p.at(30, 30).r, 0);
    EXPECT_EQ(p.at(72, 48).g, 1);
    EXPECT_EQ(p.at(72, 72).g, 0);
    // With both clips popped, the whole window can be painted again.
    EXPECT_EQ(p.at(2, 2).b, 1);
}

/// What stays the same in the interface is copied from the third picture on.
TEST_F(Draw, steadyPicturesOfTheInterface) {
    camera->node().setActive(false);
    auto texture = make<Texture>(7, 7);
    // Neighbouring pixels differ, so a picture that is shifted or scaled otherwise would show.
    for (int i = 0; i < 49; ++i) texture->set(i % 7, i / 7, {float(i % 2), 0.6f, float(i % 3) / 2});
    Ref<Sprite> sprite = Sprite::of(texture);
    Color color{1, 0.5f, 0.25f, 0.5f};
    Renderer::drawInterface = [&](Batch& batch) {
        batch.fill({}, {0, 0, 96, 96}, {0.2f, 0.2f, 0.2f, 1});
        batch.sprite(*sprite, {}, {-3.5f, 0.25f, 99, 98.5f}, Batch::Paint(color));
    };
    auto next = [] { return Renderer::picture().pixels; };
    const auto first = next();
    next();
    // The third picture, the first that may be a copy, must equal the one that was really drawn.
    EXPECT_EQ(next(), first);
    color = {1, 1, 1, 1};
    EXPECT_NE(next(), first);
    const auto before = next();
    // The sprite and the arguments of the call stay the same here. The change inside the texture
    // has to be noticed all the same.
    texture->set(3, 3, {1, 1, 1});
    const auto changed = next();
    EXPECT_NE(changed, before);
    next();
    EXPECT_EQ(next(), changed);
}

TEST_F(Draw, picturesByName) {
    std::vector<std::string> logged;
    log::listener = [&](const LogRecord& r) { logged.push_back(r.text); };
    EXPECT_FALSE(Sprites::find("ui/nothing"));
    EXPECT_EQ(Sprites::get("ui/nothing"), Sprites::get("ui/nothing"));
    log::listener = nullptr;
    EXPECT_THAT(logged, ElementsAre("there is no picture \"ui/nothing\""));

    Ref<Sprite> hero = Sprites::get("hero/1/Idle/0");
    EXPECT_LT(hero->pivot.y, hero->size.y / 2);  // near the feet
    EXPECT_GT(hero->ms, 0);
    auto walk = Sprites::under("enemy/100/Walk");
    ASSERT_GE(walk.size(), 2u);
    EXPECT_EQ(walk[1]->name, "enemy/100/Walk/1");
    // Cells are sorted by number: as text, "311" would come before "61".
    auto cells = Sprites::under("World/Material/Material");
    EXPECT_LT(std::find(cells.begin(), cells.end(), Sprites::cell("Material", 61)),
              std::find(cells.begin(), cells.end(), Sprites::cell("Material", 311)));
    ASSERT_TRUE(Sprites::anchors("hero/1"));
    EXPECT_EQ(Sprites::anchors("hero/1")->body, (Vec2{0, 0.5f}));
}

TEST_F(Draw, particlesTrailsAndMeshes) {
    auto* rain = add("Rain")->add<Particles>();
    rain->rate = 100;
    rain->life = {0.5f, 0.5f};
    rain->landing = Sprites::under("fx/Ripple/Play");
    rain->advance(3);
    EXPECT_TRUE(rain->alive());
    auto* trail = add("Trail")->add<Trail>();
    // No frames run here, so the clock and onLate() are moved by hand to give the trail five
    // points.
    for (int i = 0; i < 5; ++i) {
        trail->node().setLocalPosition({float(i) * 0.1f, 0});
        Time::now += 0.01;
        trail->onLate();
    }
    auto* mesh = add("Mesh", {-0.5f, -0.5f})->add<MeshRenderer>();
    mesh->vertices = {{0, 0}, {0, 1}, {1, 0}};
    mesh->triangles = {0, 1, 2, 0, 1, 7};  // what doesn't exist isn't drawn
    mesh->colors = {{0, 1, 0, 1}, {0, 1, 0, 1}, {0, 1, 0, 1}};
    EXPECT_EQ(pixel(Renderer::picture(), -7, -7), "00FF00");
    // No new drops come after this, and one second outlasts the life of 0.5 that the last ones
    // have.
    rain->stop();
    rain->advance(1);
    EXPECT_FALSE(rain->alive());

    // Splashes need a ground to lie on.
    auto* ground = add("Ground")->add<TileLayer>();
    rain->landsOn = {ground};
    for (bool isThere : {false, true}) {
        for (Cell cell : {Cell{0, 0}, Cell{-1, 0}, Cell{0, -1}, Cell{-1, -1}})
            ground->set(cell.x, cell.y, isThere ? RuleTile::find("village/grass") : nullptr);
        rain->play();
        rain->advance(1);
        rain->stop();
        // 0.6 seconds outlast the drops themselves, so what is still alive must be splashes, and
        // those need the ground.
        rain->advance(0.6f);
        EXPECT_EQ(rain->alive(), isThere);
    }
    // The same tiles are now ground and roof at once, and the roof wins.
    rain->shelters = {ground};
    rain->play();
    rain->advance(1);
    rain->stop();
    rain->advance(0.6f);
    EXPECT_FALSE(rain->alive()) << "under a roof it stays dry";
}

/// Large areas are drawn in the fastest way that fits them.
TEST_F(Draw, aLargeMeshHasTheColoursOfItsCorners) {
    // The triangle is far larger than the window and covers it completely, since its long side
    // passes well beyond the upper right corner.
    auto* mesh = add("Mesh", {-9, -9})->add<MeshRenderer>();
    mesh->vertices = {{0, 0}, {0, 40}, {40, 0}};
    mesh->triangles = {0, 1, 2};
    mesh->colors = {{0, 1, 0, 1}, {0, 1, 0, 1}, {0, 1, 0, 1}};
    EXPECT_EQ(pixel(Renderer::picture(), -7, -7), "00FF00");
}

/// Leaves a picture to look at: pictures/night.png.
TEST_F(Draw, night) {
    // The scene brings a camera of its own, which has to be the one that draws.
    camera->node().setActive(false);
    // 720 pixels for 15 units make an art pixel 3 x 3 again, and 1281 pixels are 427 of them.
    Renderer::resize(1281, 720);
    NightScene scene;
    Files::makeFolder("pictures");
    EXPECT_TRUE(Renderer::screenshot("pictures/night.png"));
    EXPECT_LE(Batch::pieces, 3);  // the whole cellar comes from one texture
}
