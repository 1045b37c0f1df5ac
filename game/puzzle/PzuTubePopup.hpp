#pragma once
#include "game/app/CurtainPopup.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/puzzle/PzuTube.hpp"

class AdsService;
class PzTubeService;
class StringBundleService;
class WdMaterialService;
class WorldService;

/// The Rain Organ on the whole screen. Who opens it lays out the board first. Sorted water becomes the
/// organ's chord: the seven vials in the chest turn into one thing.
class PzuTubePopup : public CurtainPopup, public PzuTubeGroup {
  public:
    static constexpr int firstVial = 831, lastVial = 837, sortDone = 838;

    Ref<PzuTube> mold;  // the tubes stand in the content
    Ref<Image> undoBtn;
    std::vector<Ref<Sprite>> undoSprites;  // by what is left
    AutoWired<PzTubeService> tubeService;
    AutoWired<GoPooler> goPooler;
    AutoWired<WorldService> worldService;
    AutoWired<AdsService> adsService;
    AutoWired<WdMaterialService> materialService;
    std::map<int, Ref<PzuTube>> tubes;

    int GetKey() const override { return int(WduPopupType::Tube); }
    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    /// Not while the chord is heard: it closes by itself then.
    bool Hide() override;
    /// First puts down the glass that is held.
    void OnAndroidBack() override;
    /// Taps on a glass that is busy wait for it, and those after them for their turn.
    void SetTargeted(PzuTube& tube) override;
    void onFrame() override;
    void RefreshUI();
    void RefreshUndo();
    void OnClickUndo();
    void OnClickReset();
    void fields(rec::Fields& v) override;

  protected:
    void OnOpened() override { RefreshUI(); }

  private:
    PzTubeBoard& board() const;
    Routine<> earnUndo();
    Routine<> PlayClear();
    void select(Ref<PzuTube> tube);
    void heedTaps();
    bool isBusy(const PzuTube& tube) const;
    void choose(PzuTube& tube);
    void OnNewGame() { RefreshUI(); }
    void OnUndo() { RefreshUI(); }
    void OnClearGame();
    void OnPour(int from, int to);
    Handle<> clearing;
    std::vector<Ref<PzuTube>> taps;  // not heeded yet
};

/// The organ has its chord. It closes by itself.
class PzuTubeClearPopup : public PopupBase {
  public:
    AutoWired<WorldService> worldService;
    AutoWired<StringBundleService> sbService;
    Ref<UiRect> tubeIcon;

    int GetKey() const override { return int(WduPopupType::TubeClear); }
    void OnDisplay(const PopupParam& param) override;
    Ref<PopupPanelEaser> GetPopupEaser() override;
    bool Hide() override { return true; }
    void fields(rec::Fields& v) override;

  private:
    Routine<> Play();
};
