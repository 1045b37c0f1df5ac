#pragma once
// Books that the player reads. Their pages are made in the templates.
#include "engine/ui/Ui.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/world/WdHistory.hpp"
#include "game/worldui/WduPopup.hpp"

class PaperBook;
class WdHistoryService;

class WduBookPopup : public WduPopup, public MoveHandler {
  public:
    Ref<PaperBook> papers;
    Ref<UiRect> anchor, cover, book;  // the area of the book, its cover, and itself

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    /// Lays it out for the shape of the screen: upright ones show one page, the others two.
    void Refresh() override;
    /// Reads the texts anew, in letters with which they fit their pages.
    void RefreshLocales();
    void OnClickPrev();
    void OnClickNext();
    /// Left and right turn pages, and so does the wheel.
    bool onMove(UiFocus::Direction direction) override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    double turnedAt = 0;  // real time of the last step forward
};

/// One of the three by Quillwort. Who opened it has read it: that opens pages of the Tree.
class WduGuideBookPopup : public WduBookPopup {
  public:
    AutoWired<WdHistoryService> historyService;

    int GetKey() const override { return int(kind); }
    void OnDisplay(const PopupParam& param) override;
    Ref<PopupPanelEaser> GetPopupEaser() override;

  protected:
    WduGuideBookPopup(WduPopupType kind, WdActionHistoryType milestone) : kind(kind), milestone(milestone) {}

  private:
    WduPopupType kind;
    WdActionHistoryType milestone;
};

class WduBook1Popup : public WduGuideBookPopup {
  public:
    WduBook1Popup() : WduGuideBookPopup(WduPopupType::Book1, WdActionHistoryType::GuideBook1) {}
};

class WduBook2Popup : public WduGuideBookPopup {
  public:
    WduBook2Popup() : WduGuideBookPopup(WduPopupType::Book2, WdActionHistoryType::GuideBook2) {}
};

class WduBook3Popup : public WduGuideBookPopup {
  public:
    WduBook3Popup() : WduGuideBookPopup(WduPopupType::Book3, WdActionHistoryType::GuideBook3) {}
};

/// A page picture that narrows to nothing and comes back.
class WduBookPage : public Component {
  public:
    void Ready();
    void Next();
    void Rewind();

  private:
    Handle<> moveRoutine;
};
