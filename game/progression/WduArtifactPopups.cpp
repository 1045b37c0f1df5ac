/*
 * Shows the owned artifacts in equip boxes by category and in an inventory, and opens a second
 * popup in which one of them is equipped or detached. Each box reads its codes anew, fills its
 * places and gives them a click handler that opens the stat popup. That popup changes the player
 * through playerService, and the artifact events on the bus make WduArtifactPopup display its
 * boxes again. Code 0 stands for an empty place.
 */
#include "game/progression/WduArtifactPopups.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "engine/ui/Ui.hpp"
#include "game/app/Bec.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/worldui/WduColorPalette.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WduArtifactItem);
REGISTER(WduArtifactEquipBox);
REGISTER(WduArtifactInventory);
REGISTER(WduArtifactPopup);
REGISTER(WduArtifactStatPopup);
CALLABLE(WduArtifactItem, OnClickItem);
CALLABLE(WduArtifactStatPopup, OnClickEquip);
CALLABLE(WduArtifactStatPopup, OnClickDetach);

// The player's list alone decides what is equipped. The boxes and the stat popup both ask here, so
// they can't disagree.
static bool isEquipped(const World& world, int code) {
    const std::vector<int>& equipped = world.player()->artifacts;
    return std::find(equipped.begin(), equipped.end(), code) != equipped.end();
}

// --- In their places

void WduArtifactItem::Display(int code, bool unlocked, std::function<void(int code)> onClick) {
    this->code = code;
    this->onClick = std::move(onClick);
    // An empty place takes category None without a lookup, because at() is meant for codes that
    // have a rule.
    const WdArtifactCategory category =
        code ? ruleService->artifacts.at(code)->category : WdArtifactCategory::None;
    background->color = worldService->presenters->palette()->GetArtifactColor(category);
    icon->node().setActive(code != 0);
    if (code) icon->sprite = spritePooler->GetMaterial(code);
    if (lockIcon) lockIcon->setActive(!unlocked);
}

void WduArtifactItem::OnClickItem() {
    // Bec is asked last, so clicks on an empty place, or on an item without a handler as in the
    // stat popup, never reach it.
    if (code && onClick && Bec::instance.Can()) onClick(code);
}

void WduArtifactItem::fields(rec::Fields& v) {
    v("background", background)("icon", icon)("lockIcon", lockIcon);
}

std::vector<int> WduArtifactBox::owned(bool equipped) const {
    std::vector<int> codes;
    for (const Ref<WdArtifactDAO>& artifact : artifactService->GetArtifacts())
        if (isEquipped(*worldService->world, artifact->code) == equipped) codes.push_back(artifact->code);
    // Sorted by code, so the places don't depend on the order in which the service lists the
    // artifacts.
    std::sort(codes.begin(), codes.end());
    return codes;
}

// Builds all places anew. With 2 codes, size 5 and 3 unlocked, places 0 and 1 are filled, place 2
// is empty and open, and places 3 and 4 are empty and locked. Codes beyond size would not be
// shown, so callers pass a size no smaller than the number of codes.
void WduArtifactBox::place(const std::vector<int>& codes, size_t size, size_t unlocked) {
    Clear();
    for (size_t i = 0; i < size; ++i)
        Add().Display(i < codes.size() ? codes[i] : 0, i < unlocked, [this](int code) {
            worldService->presenters->popups()->OpenPopup(WduPopupType::ArtifactStat, code);
        });
}

// Compares nodes by address; the result is empty when the focus is null or lies outside this box.
std::optional<size_t> WduArtifactBox::GetIndex(const SceneNode* focused) const {
    for (size_t i = 0; i < items.size(); ++i)
        if (&items[i]->node() == focused) return i;
    return std::nullopt;
}

void WduArtifactEquipBox::Display() {
    std::vector<int> codes = owned(true);
    std::erase_if(codes, [&](int code) { return ruleService->artifacts.at(code)->category != category; });
    // At least 5 places are shown, and more if more are equipped. With 3 equipped and a slot count
    // of 4 there are 5 places, the last of them locked.
    place(codes, std::max(codes.size(), size_t(5)), size_t(artifactService->GetSlotCount(category)));
}

void WduArtifactEquipBox::fields(rec::Fields& v) {
    WduArtifactBox::fields(v);
    v("category", category);
}

void WduArtifactInventory::Display() {
    const std::vector<int> codes = owned(false);
    // Rounds up to whole lines and shows at least 6 of them. With cols 4, 10 codes need 3 lines
    // but get 6, which is 24 places; 30 codes get 8 lines, which is 32. cols must not be 0, as it
    // divides. Passing size twice to place leaves nothing locked.
    const size_t inLine = size_t(cols),
                 size = std::max(size_t(6), (codes.size() + inLine - 1) / inLine) * inLine;
    place(codes, size, size);
}

// --- All of them

void WduArtifactPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    listen(true);
    world()->area->ReadItems();
    Refresh();
    // Done on display and not in Refresh, so equipping something doesn't ask for the start again.
    inventory->ToStart();
}

void WduArtifactPopup::OnHide() {
    WduPopup::OnHide();
    listen(false);
}

// One list serves both switching on and off, so a topic added here is also removed when the popup
// hides.
void WduArtifactPopup::listen(bool on) {
    WdEventBus& bus = *world()->eventBus;
    for (auto* topic : {&bus.onEquipArtifact, &bus.onDetachArtifact, &bus.onNewArtifact})
        topic->Switch(on, this, &WduArtifactPopup::OnArtifact);
}

// The order counts: OnSelect takes the first filled box, so equipped artifacts come before the
// inventory.
std::vector<Ref<WduArtifactBox>> WduArtifactPopup::boxes() const {
    std::vector<Ref<WduArtifactBox>> all(equipBoxes.begin(), equipBoxes.end());
    all.push_back(inventory);
    return all;
}

void WduArtifactPopup::Refresh() {
    for (const Ref<WduArtifactBox>& box : boxes()) box->Display();
    titleText->SetText(str(sbService->Get("res.type.Artifact"), ' ', artifactService->GetArtifacts().size(),
                           '/', ruleService->artifacts.size()));
}

void WduArtifactPopup::OnSelect() {
    // Codes are packed from the front, so a first place with code 0 means that the whole box is
    // empty.
    for (const Ref<WduArtifactBox>& box : boxes())
        if (!box->items.empty() && box->items.front()->code) return void(box->Select(0));
    WduPopup::OnSelect();
}

void WduArtifactPopup::OnBack() {
    // Cleared first, so that a box remembered from an earlier time isn't selected when the focus
    // is now outside all boxes.
    lastBox = nullptr;
    for (const Ref<WduArtifactBox>& box : boxes())
        if (const std::optional<size_t> index = box->GetIndex(UiFocus::get()))
            lastBox = box, lastIndex = *index;
    WduPopup::OnBack();
}

void WduArtifactPopup::OnTop() {
    WduPopup::OnTop();
    // The place is remembered, not the artifact. After inventory place 2 is equipped, the next
    // code moves up into it and gets the focus.
    if (lastBox) lastBox->Select(lastIndex);  // the places were dealt anew meanwhile
}

void WduArtifactPopup::fields(rec::Fields& v) {
    v("equipBoxes", equipBoxes)("inventory", inventory)("titleText", titleText);
}

// --- One of them

bool WduArtifactStatPopup::Accepts(const PopupParam& param) const {
    // The pointer form of any_cast gives null for another type instead of throwing. Once this has
    // accepted, OnDisplay can cast by value.
    const int* code = std::any_cast<int>(&param);
    return code && ruleService->artifacts.find(*code);
}

bool WduArtifactStatPopup::equipped() const { return isEquipped(*world(), code); }

void WduArtifactStatPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    code = std::any_cast<int>(param);
    btnEquip->node().setActive(!equipped());
    btnDetach->node().setActive(equipped());
    item->Display(code, true, {});
    title->SetText(sb->Get(str("artifact.name.", code)));
    statBox->Display(presenter.GetText(artifactService->GetStat(code), 1));
    const bool shelf = worldService->presenters->ui()->popups->IsOpened(WduPopupType::Artifact);
    footerButtons->setActive(shelf);
    footerMessage->setActive(!shelf);
}

void WduArtifactStatPopup::OnSelect() {
    // Without the footer neither button can be seen, so the choice is left to the base class.
    if (!footerButtons->active()) return WduPopup::OnSelect();
    (equipped() ? btnDetach : btnEquip)->select();
}

void WduArtifactStatPopup::OnClickEquip() {
    // CanHide comes first: if the popup can't close now, CanEnter isn't asked and nothing changes.
    if (!CanHide() || !Bec::instance.CanEnter("equip", 0.5f, "blip")) return;
    // Slots are counted by category. When none is left the popup stays open and the artifact stays
    // where it was.
    if (playerService->GetRemainSlot(ruleService->artifacts.at(code)->category) == 0) {
        App::mainUI->ShowAlertKey("no.empty.slot", AlertBoxType::Ok);
        return;
    }
    playerService->EquipArtifact(code);
    Hide();
}

void WduArtifactStatPopup::OnClickDetach() {
    if (!CanHide() || !Bec::instance.CanEnter("equip", 0.5f, "drop5")) return;
    playerService->DetachArtifact(code);
    Hide();
}

void WduArtifactStatPopup::fields(rec::Fields& v) {
    v("title", title)("item", item)("statBox", statBox)("btnEquip", btnEquip)("btnDetach", btnDetach);
    v("footerButtons", footerButtons)("footerMessage", footerMessage);
}
