#pragma once
#include "game/app/WduIPopups.hpp"
#include "game/progression/WduCraftPopup.hpp"

class WduBookPage;

/// Shows the building that a scroll teaches. Takes the code of the scroll; closing it means that it was read.
class WduBlueprintPopup : public WduPopup {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<StringBundleService> sbService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<WdPlayerService> playerService;
    Ref<WduBookPage> plan;  // unrolls
    Ref<Image> bgIcon;
    Ref<Text> bdName, bdDesc;
    Ref<WduMaterialRequiredList> matList;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    /// It is there to be read: the pad begins with the cross.
    void OnSelect() override { PopupBaseBP::OnSelect(); }
    bool Hide() override;
    /// Until the player has also been told.
    Routine<> WaitForClose() override;
    int GetKey() const override { return int(WduPopupType::Blueprint); }
    void fields(rec::Fields& v) override;

  private:
    int building(int scroll) const;
    Routine<> tell(std::string text);
    int scrollCode = 0;
    Handle<> tellRoutine;
};
