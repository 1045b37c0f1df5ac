#pragma once
// A whole world without a picture: all services, the real data, and files of its own.
#include <gtest/gtest.h>

#include "game/base/PersistenceUtil.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldSaveService.hpp"
#include "game/world/WorldService.hpp"
#include "tests/Scratch.hpp"

struct Listener : Object {
    std::vector<std::string> heard;
    void onEnd(WdAreaKey from, WdAreaKey to) { heard.push_back(str("end ", from.code(), ' ', to.code())); }
    void onTearDown(WdAreaKey key) { heard.push_back(str("down ", key.code())); }
    void onStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) {
        heard.push_back(str("start ", from.code(), ' ', to.code(), gate ? " gate" : ""));
    }
    void listen(WdEventBus& bus) {
        bus.onAreaEnd.Add(this, &Listener::onEnd);
        bus.onAreaTearDown.Add(this, &Listener::onTearDown);
        bus.onAreaStart.Add(this, &Listener::onStart);
    }
    std::vector<std::string> take() { return std::exchange(heard, {}); }
};

struct WholeWorld : testing::Test {
    static constexpr float frame = 0.0625f;
    Scratch scratch{"data"};
    AutoWired<WorldService> service;
    AutoWired<WorldSaveService> saves;
    AutoWired<AccountService> accounts;
    AutoWired<WdMaterialService> materials;
    AutoWired<WdHistoryService> history;
    Ref<Listener> listener = make<Listener>();
    std::vector<std::string> alerts;

    void SetUp() override {
        Files::data = scratch.folder;
        Files::makeFolder(URL::localRoot());
        World::showAlert = [this](std::string text) { alerts.push_back(text); };
        start();
    }
    void TearDown() override {
        World::showAlert = nullptr;
        WdWorldObject::EndAll();
        BeanContainer::Reset();
    }
    /// As the game starts: all services, from the files.
    void start() {
        BeanContainer::Reset();
        auto done = run(nullptr, BeanContainer::Initialize());
        for (int i = 0; i < 100 && done.running(); ++i) Scheduler::stepFrame(frame);
        ASSERT_TRUE(done.done());
    }
    World& boot(WorldType type = WorldType::Scenario) {
        service->ReadyWorld(type);
        World& world = *service->world;
        if (world.activeArea().IsEmpty())
            world.entity->activeArea =
                type == WorldType::Party ? WdAreaKey::partyVillage : WdAreaKey::village;
        listener->listen(*world.eventBus);
        service->Boot();
        service->PostBoot();
        return world;
    }
    void play(float seconds) {
        for (float t = 0; t < seconds; t += frame) Scheduler::stepFrame(frame);
    }
};
