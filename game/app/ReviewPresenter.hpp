#pragma once
#include <functional>
#include <string>

#include "engine/core/Routine.hpp"

/// Asks the player for a few words in the store.
struct ReviewPresenter {
    /// The store's part: first "request", then "launch"; answers what went wrong, or an empty text. A desktop
    /// has no store.
    static inline std::function<Routine<std::string>(std::string step)> store;
    static Routine<> ShowReviewPopup();
};
