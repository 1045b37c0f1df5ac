#pragma once
#include "engine/ui/Text.hpp"
#include "game/app/WdInputService.hpp"
#include "game/worldui/WduPlainPanel.hpp"

/// Tells in the tutorial how to act on what the hero faces: with keys, pad or finger. Who shows it calls it
/// directly.
class WduTutorialMessage : public WduPlainPanel {
  public:
    AutoWired<WdInputService> inputService;
    /// The line that suits what the player steers with.
    static std::string Hint();

    void Refresh() override;
    int GetKey() const override { return 0; }
    void onCreate() override;
    void onStart() override;

  private:
    void OnDeviceChange(WdInputType) { Refresh(); }
    Ref<Text> text;
};
