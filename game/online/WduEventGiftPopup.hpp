#pragma once
#include "game/app/WduIPopups.hpp"
#include "game/worldui/WduPopup.hpp"

class Button;
class EnvironmentService;
class TextLocale;
class WdArtifactService;
class WdHistoryService;
class WdMaterialService;
struct WdReward;

/// A parcel that opens once its link was looked at.
class WduEventGiftPopup : public WduPopup {
  public:
    std::string url;
    Ref<Button> playButton;
    Ref<TextLocale> desc;
    AutoWired<EnvironmentService> environmentService;
    AutoWired<WdArtifactService> artifactService;
    AutoWired<WdHistoryService> historyService;
    AutoWired<WdMaterialService> materialService;

    int GetKey() const override { return int(WduPopupType::EventGift); }
    void OnDisplay(const PopupParam& param) override;
    void OnClickOpen();
    void fields(rec::Fields& v) override;

  private:
    Routine<> open();
    WdReward give();
};
