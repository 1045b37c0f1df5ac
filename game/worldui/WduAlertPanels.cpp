/*
 * Shows short messages and pictures that leave the screen on request or after a time. The system
 * alert types its text and refuses to hide until the typing is done; the default alert closes
 * itself after a fixed time. Notices share one course: the subclass takes its data from the
 * parameter, the panel is displayed, and a timer of the subclass's own length hides it. A panel
 * can be displayed again while it still shows, so the old typing or timer is stopped first.
 */
#include "game/worldui/WduAlertPanels.hpp"

#include "engine/input/Input.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TypedText.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/base/Utilities.hpp"
#include "game/units/WdDropMaterialEntity.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/RuleService.hpp"
#include "game/worldui/WduWidgets.hpp"

REGISTER(WduSystemAlert);
REGISTER(WduDefaultAlert);
REGISTER(WduMaterialAlert);
REGISTER(WduCraftAlert);

namespace {
// The pointer form of any_cast gives null for another type instead of throwing, so both a
// std::string and a string literal are accepted. Anything else, an empty parameter too, gives an
// empty text.
std::string textOf(const PopupParam& param) {
    if (auto* text = std::any_cast<std::string>(&param)) return *text;
    if (auto* text = std::any_cast<const char*>(&param)) return *text;
    return {};
}
}  // namespace

Ref<PopupPanelEaser> WduSystemAlert::GetPopupEaser() { return make<PopupPanelEaserBubble>(this); }

void WduSystemAlert::OnDisplay(const PopupParam& param) {
    PopupBaseBP::OnDisplay(param);
    message = StringUtil::Trim(textOf(param));
    messageLabel->text = message;
    // The whole message is in the label at this point, so the bubble gets its final height before
    // the typing starts to write parts of it. A text 70 high makes a bubble of 120.
    rt()->setSize({rt()->size().x, messageLabel->preferredHeight() + 50});
    // Without this an earlier message that is still being typed would go on writing into the same
    // label.
    typing.stop();
    typing = run(PlayMessage(message, 40));
    soundService->PlayFx("poka1", true);
}

Routine<> WduSystemAlert::PlayMessage(std::string talk, float speed) {
    isDone = false;
    co_await TypedText::Write(talk, 2, speed, false,
                              [this](const std::string& text) { messageLabel->text = text; });
    co_await realSeconds(0.1);
    // Set 0.1 real seconds after the last letter; from here on Hide lets the bubble go.
    isDone = true;
}

void WduSystemAlert::onFrame() {
    if (Input::wentDown(PadButton::A) || Input::wentDown(PadButton::Menu) || Input::wentDown(Key::Enter))
        OnAndroidBack();
}

// While the text is being typed this returns false and the base class isn't asked at all, so the
// bubble stays.
bool WduSystemAlert::Hide() { return isDone && PopupBaseBP::Hide(); }

void WduSystemAlert::fields(rec::Fields& v) { v("messageLabel", messageLabel); }

Ref<PopupPanelEaser> WduDefaultAlert::GetPopupEaser() { return make<PopupPanelEaserPop>(this); }

void WduDefaultAlert::OnDisplay(const PopupParam& param) {
    node().setActive(true);
    canvas()->setEnabled(true);
    descLabel->text = textOf(param);
    // The time counts from the latest message. If a second one comes after 1 second, the panel
    // closes at 2.5 seconds and not at 1.5.
    closing.stop();
    closing = runAfter(1.5, [this] { Hide(); });
    soundService->PlayFx("poka1", true);
}

void WduDefaultAlert::OnHide() { node().setActive(false); }

void WduDefaultAlert::fields(rec::Fields& v) { v("descLabel", descLabel); }

void WduNotice::Display(const PopupParam& param) {
    // Comes before Display, so that the new data is in place when the panel shows; Refresh reads
    // what take has stored.
    take(param);
    WduPlainPanel::Display(param);
    closing.stop();
    closing = runAfter(duration, [this] { Hide(); });
    soundService->PlayFx("poka1", true);
}

Routine<> WduNotice::WaitForClose() {
    co_await WduPlainPanel::WaitForClose();
    co_await seconds(0.25);
}

void WduNotice::fields(rec::Fields& v) { v("matIcon", matIcon); }

void WduMaterialAlert::take(const PopupParam& param) {
    // This form of any_cast throws if the parameter holds another type, so the caller must pass
    // exactly this Ref.
    mat = std::any_cast<Ref<WdDropMaterialEntity>>(param);
}

void WduMaterialAlert::Refresh() {
    const int code = mat->code;
    std::string name = sbService->Get(str("mat.name.", code));
    // Throws for a code that the rules don't know.
    const WdResourceCategory category = ruleService->materials.at(code)->category;
    if (category == WdResourceCategory::PartyCard) {
        // Party cards are named after their hero, whose number is the code less 470: code 473 uses
        // "hero.name.3".
        name = sbService->Get("common.party.card.hero", sbService->Get(str("hero.name.", code - 470)));
    } else if (category == WdResourceCategory::Artifact) {
        name = sbService->Get(str("artifact.name.", code));
    }
    descLabel->text = sbService->Get("p.ma.desc", name);
    matIcon->sprite = spritePooler->GetMaterial(code);
}

void WduMaterialAlert::fields(rec::Fields& v) {
    WduNotice::fields(v);
    v("descLabel", descLabel);
}

// The parameter must hold an int; another integer type throws as well.
void WduCraftAlert::take(const PopupParam& param) { code = std::any_cast<int>(param); }

void WduCraftAlert::Refresh() { matIcon->sprite = spritePooler->GetMaterial(code); }
