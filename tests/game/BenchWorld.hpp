/*
 * Runs the game offscreen, silent and on its own clock, so that benchmarks can step it in frames
 * of 1/60 second. The base starts the engine and stops it when destroyed; the derived world goes
 * through the Test scene, prepares an area with a fixed seed and then loads the World scene on it.
 */
#pragma once
// The whole game without a window and, unless asked for, without its pictures.
#include <benchmark/benchmark.h>

#include "engine/app/Engine.hpp"
#include "engine/core.hpp"
#include "engine/scene/Scenes.hpp"
#include "game/app/IntroUIPresenter.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/scenery/WdTrial.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

/// Pictures are only counted when somebody wants them.
struct BenchGame {
    explicit BenchGame(int width = 720, int height = 1280) {
        log::quietBelow = LogType::Error;
        Engine::start(
            {.width = width, .height = height, .offscreen = true, .sound = false, .ownClock = true});
        Files::data = WdTrial::dataFolder();
        Files::makeFolder(Files::data);
    }
    ~BenchGame() { Engine::stop(); }
    static void frames(int count, int renderInterval = 0) {
        for (int i = 0; i < count; ++i) {
            Engine::renderInterval = renderInterval;  // scenes choose theirs
            Engine::frame(1.f / 60);
        }
    }
};

struct BenchWorld : BenchGame {
    AutoWired<WorldService> service;

    BenchWorld(const std::string& area, int hour, int width = 720, int height = 1280)
        : BenchGame(width, height) {
        Scenes::load("Test");
        while (!App::ready) frames(1);
        WdTrial::ForgetScenes();
        // The area has to be ready before the World scene loads, since that scene opens on it.
        WdTrial::ReadyWorld({.key = WdTrial::ReadKey(area), .hour = hour, .seed = 5});
        Scenes::load("World");
        // 120 frames are two seconds of game time.
        frames(120);
    }
    World& world() const { return *service->world; }
};
