/*
 * Shows a node of the unlock tree with its name, description and requirements, and lets the player
 * learn it. Refresh derives everything shown from `rule` and the player's state. A click on open
 * checks the points and starts learn(), which plays the effect, pays and then closes. The effect
 * runs on the main UI rather than on the popup and sends pooled circles to the middle, each of
 * which returns itself to the pool.
 */
#include "game/progression/WduUnlockInfoPopup.hpp"

#include "engine/core/Random.hpp"
#include "engine/scene/Action.hpp"
#include "engine/ui/Ui.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TextLocale.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleItemTypes.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WduUnlockRequiredItem);
REGISTER(WduUnlockRequired);
REGISTER(WduUnlockEffectCircle);
REGISTER(WduUnlockEffect);
REGISTER(WduUnlockInfoPopup);
CALLABLE(WduUnlockInfoPopup, OnClickOpen);

// An empty list counts as learned, so a node without requirements can be opened right away.
static bool hasLearned(const WdPlayerEntity& player, const std::vector<int>& nodes) {
    return std::ranges::all_of(nodes, [&](int no) { return player.IsUnlockedInScenario(no); });
}

// --- What it needs

void WduUnlockRequiredItem::Display(int no) {
    icon->sprite = spritePooler->GetUnlock(no);
    // The normal color is set again too, because the same item may have been red for another node.
    background->color =
        playerService->GetPlayer()->IsUnlockedInScenario(no) ? baseBackColor : Color{1, 0, 0, 1};
}

void WduUnlockRequiredItem::fields(rec::Fields& v) { v("icon", icon)("background", background); }

void WduUnlockRequired::Display(const RuleUnlock& rule) {
    const WdPlayerEntity& player = *playerService->GetPlayer();
    // A learned node no longer shows what it needed, and one without requirements has nothing to
    // show.
    const bool needed = !rule.required.empty() && !player.IsUnlockedInScenario(rule.no);
    node().setActive(needed);
    if (!needed) return;
    // The heading changes once all the required nodes are learned, though the box stays until this
    // node is learned as well.
    heading->key = hasLearned(player, rule.required) ? "ui.tree.after" : "ui.tree.first";
    heading->Refresh();
    Clear();
    for (int no : rule.required) Add().Display(no);
}

void WduUnlockRequired::fields(rec::Fields& v) {
    WduObjRows::fields(v);
    v("heading", heading);
}

// --- Learning

void WduUnlockEffectCircle::Display(Vec2 from, float duration) {
    get<UiRect>()->setAnchoredPosition(from);
    image->color = Color{1, 1, 1, 0.1f};
    run(AutoChangeSprite(duration));
    run(TweenExtensions::ColorTo(Ref<Graphic>(image), EaseType::easeInQuad, duration, Color{}));
    run(fly(duration));
}

Routine<> WduUnlockEffectCircle::fly(float duration) {
    co_await TweenExtensions::MoveTo(get<UiRect>(), EaseType::easeInQuad, duration, Vec2{});
    // The flight is what ends the circle's use; nobody else has to return it.
    pool->Return(this);
}

Routine<> WduUnlockEffectCircle::AutoChangeSprite(float duration) {
    // At least two sprites, taken in order from the first, share the time evenly: three of them in
    // 0.6 seconds get 0.2 each.
    const int count = 1 + Random::range(1, int(circles.size()));
    for (int i = 0; i < count; ++i) {
        image->sprite = circles[size_t(i)];
        co_await seconds(duration / float(count));
    }
}

void WduUnlockEffectCircle::fields(rec::Fields& v) { v("image", image)("circles", circles); }

void WduUnlockEffect::Play() {
    get<Canvas>()->setEnabled(true);
    App::mainUI->Run(PlayRoutine(2));
}

// With a duration of 2 a circle starts every (2 - 0.3) / 20 = 0.085 seconds, so the last starts at
// about 1.6 and lands at about 2.2.
Routine<> WduUnlockEffect::PlayRoutine(float duration) {
    constexpr int count = 20;
    constexpr float flight = 0.6f, far = 400;
    rect->color = Color{1, 1, 1, 0};
    App::mainUI->Run(TweenExtensions::ColorTo(Ref<Graphic>(rect), EaseType::linear, duration, Color{}));
    for (int i = 0; i < count; ++i) {
        const float angle = float(Random::range(0, 360)) * std::numbers::pi_v<float> / 180;
        // Each circle starts in a random direction, 360 to 400 units from the middle.
        const Vec2 from = Vec2{far * Random::range(0.9f, 1.f), 0}.rotated(angle);
        goPooler->Get(mold, &node())->Display(from, flight);
        co_await seconds((duration - 0.3f) / count);
    }
    rect->color = Color{1, 1, 1, 0};
    // The last circles are still under way. Turning the canvas off before they land would cut them
    // short.
    co_await seconds(flight);
    get<Canvas>()->setEnabled(false);
}

void WduUnlockEffect::fields(rec::Fields& v) { v("mold", mold)("rect", rect); }

// --- A node

bool WduUnlockInfoPopup::Accepts(const PopupParam& param) const {
    const auto* rule = std::any_cast<Ref<RuleUnlock>>(&param);
    return rule && *rule;
}

void WduUnlockInfoPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    // learn() turns the canvas off before it closes, so it has to come back for the next node.
    canvas()->setEnabled(true);
    rule = std::any_cast<Ref<RuleUnlock>>(param);
    doingOpen = false;
    Refresh();
}

void WduUnlockInfoPopup::Refresh() {
    // Takes keys of the string bundle, not finished texts.
    auto tell = [&](const std::string& type, const std::string& name, const std::string& text) {
        typeText->text = sbService->Get(type);
        title->SetText(sbService->Get(name));
        desc->text = sbService->Get(text);
    };
    const std::string type = str("res.type.", rec::enumName(rule->type));
    const int code = rule->code;
    icon->sprite = spritePooler->GetUnlock(rule->no);
    // The type decides which keys the code goes into: skill 12 reads "skill2.name.12". Artifact
    // slots have fixed texts without a code, and the types not named here are read as materials.
    if (rule->type == WdResourceType::Building) {
        tell(type, str("bd.name.", code), str("bd.desc.", code));
    } else if (rule->type == WdResourceType::Skill) {
        tell(type, str("skill2.name.", code), str("skill2.desc.", code));
    } else if (rule->type == WdResourceType::ArtifactSlots) {
        tell("common.etc", "ul.more.artifact", "additional.artifact.slot.desc");
    } else {
        tell(type, str("mat.name.", code), str("mat.desc.", code));
    }
    btnOpen->node().setActive(!playerService->GetPlayer()->IsUnlockedInScenario(rule->no));
    // Missing points don't disable the button; the click then tells why it was refused.
    btnOpen->interactable = IsUnlocked();
    // learn() disables this button, so it must be enabled again here.
    btnClose->interactable = true;
    requiredBox->Display(*rule);
    // Must come after the box's Display, which decides whether it is active. The popup is 700 high
    // with it and 540 without.
    rt()->setSize({rt()->size().x, requiredBox->node().active() ? 700.f : 540.f});
}

bool WduUnlockInfoPopup::IsUnlocked() const {
    return hasLearned(*playerService->GetPlayer(), rule->required);
}

// With a learned node, or one whose requirements are missing, the focus goes to close.
void WduUnlockInfoPopup::OnSelect() {
    (btnOpen->node().active() && btnOpen->interactable ? btnOpen : btnClose)->select();
}

void WduUnlockInfoPopup::OnClickOpen() {
    if (!MayTake()) return;
    if (playerService->GetPlayer()->remainUnlockPoint > 0) {
        run(learn());
    } else {
        const std::string refusal = sbService->Get("ul.not.enough.lp");
        log::error(refusal);
        App::mainUI->ShowAlert(refusal, AlertBoxType::Ok);
    }
}

// The order matters: input is blocked, the effect plays, the node is paid for, and then the popup
// closes. The 2 seconds match the effect, so the player sees it before the node counts as learned.
Routine<> WduUnlockInfoPopup::learn() {
    UiFocus::clear();
    btnOpen->interactable = btnClose->interactable = false;
    // Keeps Hide() from closing the popup before the node is paid for.
    doingOpen = true;
    soundService->PlayFx("up");
    worldService->presenters->ui()->popups->PlayShake(8, 1.9f, 30, false);
    unlockEffect->Play();
    co_await seconds(2);
    playerService->UnlockInScenarioPaid(*rule);
    App::mainUI->Run(App::mainUI->blinkPanel->Blink(0.5f, Color{}));
    // Only the drawing stops here. The popup itself stays for another 0.4 seconds, so this routine
    // can still play the last sound.
    canvas()->setEnabled(false);
    // Has to be false before the Hide() below, which would refuse otherwise.
    doingOpen = false;
    co_await seconds(0.4f);
    soundService->PlayFx("points");
    Hide();
}

void WduUnlockInfoPopup::fields(rec::Fields& v) {
    v("title", title)("typeText", typeText)("desc", desc)("icon", icon)("btnOpen", btnOpen);
    v("btnClose", btnClose)("unlockEffect", unlockEffect)("requiredBox", requiredBox);
}
