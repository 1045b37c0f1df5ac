#pragma once
// The whole game without a window and, unless asked for, without its pictures.
#include <benchmark/benchmark.h>

#include "engine/app/Engine.hpp"
#include "engine/core.hpp"
#include "engine/scene/Scenes.hpp"
#include "game/app/IntroUIPresenter.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/scenery/WdAreaPreview.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

/// Pictures are only counted when somebody wants them.
struct BenchGame {
    BenchGame() {
        log::quietBelow = LogType::Error;
        Engine::start({.offscreen = true, .sound = false, .ownClock = true});
        Files::data = WdAreaPreview::dataFolder();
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

    BenchWorld(const std::string& area, int hour) {
        WdAreaPreview::Wish wish;
        wish.Read("area", area);
        wish.hour = hour;
        wish.seed = 5;
        WdAreaPreview::Show(wish);
        IntroUIPresenter::firstScene = "World";
        Scenes::load("Intro");
        frames(120);
        service->presenters->heroPresenter()->SetHold(false);  // by the preview
    }
    World& world() const { return *service->world; }
};
