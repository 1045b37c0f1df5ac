#pragma once
#include "engine/ui/Button.hpp"
#include "engine/ui/Text.hpp"
#include "engine/ui/Ui.hpp"

/// One line that the player writes. It takes the keyboard while it is selected.
class InputField : public Selectable, public ClickHandler {
  public:
    std::string text;
    /// In letters; 0: without limit.
    int maxLength = 0;
    Ref<Text> label;
    /// What stands there while nothing is written.
    Ref<Text> placeholder;
    EventBusTopic<> changed;

    void onClick(const PointerEvent&) override { select(); }
    void onSelect() override;
    void onDeselect() override;
    void onFrame() override;
    void onLate() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

  private:
    void insert(std::string_view typed);
    /// Where the letters go: what helps with them stands beside it.
    void tellPlace();
    Rect place_;
    size_t caret_ = 0;
};
