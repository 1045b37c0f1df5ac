/*
 * Finds the alert panels among the child nodes, keeps them by type and runs each opened one from
 * Display to its close. The list of opened panels links the routines with HideAll, which clears
 * the screen when an area is torn down. Listeners hear of both ends through onShow and onHide.
 */
#include "game/worldui/WduAlerts.hpp"

#include "game/app/App.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/World.hpp"

REGISTER(WduAlerts);

void WduAlerts::onCreate() {
    if (!App::ready) return;
    add(node());
    if (notices) add(*notices);
}

void WduAlerts::add(SceneNode& layer) {
    // Children with key 0 are left out. If two share a key, the later one stays, so a panel in
    // notices replaces one under this node.
    for (const Ref<SceneNode>& child : layer.children())
        if (auto* alert = child->get<IPopupPanel>(); alert && alert->GetKey() != 0)
            Alerts[WduAlertType(alert->GetKey())] = alert;
}

void WduAlerts::Boot(World& world) { world.eventBus->onAreaTearDown.Add(this, &WduAlerts::OnAreaTearDown); }

void WduAlerts::OpenAlert(WduAlertType type, PopupParam param) { run(open(type, std::move(param))); }

Routine<> WduAlerts::OpenAlertWait(WduAlertType type, PopupParam param) {
    co_await run(open(type, std::move(param)));
}

Routine<> WduAlerts::open(WduAlertType type, PopupParam param) {
    auto known = Alerts.find(type);
    // An unknown type ends quietly, without onShow or onHide.
    if (known == Alerts.end()) co_return;
    Ref<IPopupPanel> panel = known->second;
    opened.push_back(panel);
    panel->Display(param);
    onShow.Fire(type);
    co_await panel->WaitForClose();
    // HideAll may have emptied the list during the wait, so the panel is looked up again before it
    // is erased.
    if (auto place = std::find(opened.begin(), opened.end(), panel); place != opened.end())
        opened.erase(place);
    onHide.Fire(type);
}

void WduAlerts::HideAll() {
    // Works on a copy, newest first, so that a change to the list while panels hide doesn't
    // disturb the loop.
    const std::vector<Ref<IPopupPanel>> all(opened.rbegin(), opened.rend());
    for (const Ref<IPopupPanel>& panel : all) {
        if (!panel->isShown()) continue;
        panel->Hide();
        onHide.Fire(WduAlertType(panel->GetKey()));
    }
    opened.clear();
}

void WduAlerts::fields(rec::Fields& v) { v("notices", notices); }
