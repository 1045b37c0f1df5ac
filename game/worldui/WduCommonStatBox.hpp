#pragma once
#include "game/app/GoPooler.hpp"
#include "game/app/TextOutFitter.hpp"
#include "game/worldui/WduCommonStatPresenter.hpp"

class WduCommonStatCell : public GoItem {
  public:
    Ref<TextOutFitterLimit> textLabel;
    void Display(const std::string& text) { textLabel->SetText(text); }
    void SetPos(Vec2 position);
    float GetHeight() const { return textLabel->GetSize().y; }
    void fields(rec::Fields& v) override;
};

/// Lines one below the other. Those that begin with a dash are sub-lines: smaller, and without the dash.
class WduCommonStatBox : public Component {
  public:
    AutoWired<GoPooler> goPooler;
    Ref<WduCommonStatCell> mold, moldSub;  // moldSub: or none
    WduCommonStatPresenter presenter;

    void Display(const std::string& text);
    float GetHeight() const;
    void fields(rec::Fields& v) override;

  private:
    Ref<WduCommonStatCell> GetMold(const std::string& line) const;
    std::vector<Ref<WduCommonStatCell>> cells;
};
