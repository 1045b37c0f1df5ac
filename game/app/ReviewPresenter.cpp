#include "game/app/ReviewPresenter.hpp"

#include "game/app/UIPresenterBase.hpp"

Routine<> ReviewPresenter::ShowReviewPopup() {
    if (App::mainUI) co_await App::mainUI->ShowAlertKey("review.2", AlertBoxType::Ok);
    if (!store) co_return;
    for (const char* step : {"request", "launch"}) {
        const std::string trouble = co_await store(step);
        if (trouble.empty()) continue;
        log::error(trouble);
        co_return;
    }
}
