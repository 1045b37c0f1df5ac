#pragma once
#include <string>

#include "engine/scene/Component.hpp"

/// Gives the text beside it the localised text of a key.
class TextLocale : public Component {
  public:
    std::string key;

    void Refresh();
    /// All of them, after the language or what the player steers with has changed.
    static void RefreshAll();
    void onCreate() override;
    void fields(rec::Fields& v) override;
};
