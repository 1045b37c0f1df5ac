/*
 * Keeps key hints and first-time hints on the HUD up to date. The shortcut images are gathered
 * once at boot and redrawn together when the settings or the input device change. A first-time
 * hint listens to the action history of the current world, so it can subscribe only once that
 * world exists.
 */
#include "game/worldui/WduShortcuts.hpp"

#include "game/app/App.hpp"
#include "game/base/SettingService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduShortcut);
REGISTER(WduShortcuts);
REGISTER(WduHistoryActive);

void WduShortcut::Display(WdInputType type) {
    node().setActive(type != WdInputType::None);
    // With None the node is already hidden, so the pad sprite assigned here isn't seen.
    image->sprite = type == WdInputType::Keyboard ? keyboard : pad;
}

void WduShortcut::fields(rec::Fields& v) { v("image", image)("keyboard", keyboard)("pad", pad); }

void WduShortcuts::Boot(World&) {
    for (WduShortcut* shortcut : node().allInChildren<WduShortcut>(true)) shortcuts.push_back(shortcut);
    settingService->onSettingUpdate.Add(this, &WduShortcuts::OnSettingUpdate);
    inputService->onDeviceChange.Add(this, &WduShortcuts::OnDeviceChange);
    Refresh();
}

void WduShortcuts::Refresh() {
    const WdInputType type = settingService->value->shortcut ? inputService->type : WdInputType::None;
    for (const Ref<WduShortcut>& shortcut : shortcuts) shortcut->Display(type);
}

void WduHistoryActive::onStart() {
    if (App::ready) worldService->eventBus->onPostBoot.Add(this, &WduHistoryActive::OnPostBoot);
}

/// What it sits on may appear only later in the game.
void WduHistoryActive::onEnable() {
    if (App::ready && worldService->world) OnPostBoot();
}

void WduHistoryActive::OnPostBoot() {
    auto& topic = worldService->world->eventBus->onActionHistory;
    // Both onEnable and the post-boot event lead here, so the subscription is removed before it is
    // added; a second one would refresh twice for each action.
    topic.Remove(this, &WduHistoryActive::OnActionHistory);
    topic.Add(this, &WduHistoryActive::OnActionHistory);
    Refresh();
}

void WduHistoryActive::Refresh() { target->setActive(!historyService->HasActionHistory(type)); }

void WduHistoryActive::fields(rec::Fields& v) { v("target", target)("type", type); }
