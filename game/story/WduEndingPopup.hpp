#pragma once
#include "game/app/CurtainPopup.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/story/WduEndingScenes.hpp"

class StringBundleService;
class WorldService;

/// The end of the story: one picture after the other, then thanks. Only its own end closes it.
class WduEndingPopup : public CurtainPopup {
  public:
    std::vector<Ref<WduEndingScene>> scenes;
    AutoWired<StringBundleService> sbService;
    AutoWired<WorldService> worldService;
    AutoWired<SoundService> soundService;

    int GetKey() const override { return int(WduPopupType::Ending); }
    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void OnAndroidBack() override {}
    Routine<> PlayScene();
    void fields(rec::Fields& v) override;

  protected:
    void OnOpened() override;

  private:
    Handle<> playRoutine;
};
