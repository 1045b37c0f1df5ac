#include <gtest/gtest.h>

#include "engine/draw/Renderer.hpp"
#include "tests/engine/NightScene.hpp"

TEST(Draw, night) {
    ASSERT_TRUE(Renderer::start({.width = 1281, .height = 720, .offscreen = true}));
    Scenes::startNew();
    NightScene scene;
    EXPECT_TRUE(Renderer::screenshot("night.png"));
    Scenes::clear();
    Renderer::stop();
}
