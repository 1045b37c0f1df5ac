#include "game/online/DesktopAds.hpp"

#include "engine/input/Input.hpp"
#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "engine/ui/Ui.hpp"
#include "game/app/Bec.hpp"
#include "game/app/UIPresenterBase.hpp"

REGISTER(AdsIntermission);
CALLABLE(AdsIntermission, OnClickSkip);

namespace {
class IntermissionFilm : public AdsFilm {
  public:
    Routine<std::string> Show(std::function<void()> onRewarded) override {
        const auto film = SceneNodeExtensions::InstantiateUI<AdsIntermission>("Common/Intermission",
                                                                              App::mainUI->pushLayer());
        const Ref<SceneNode> focused(UiFocus::get());
        const bool waited = co_await film->run(film->Play());
        if (waited) onRewarded();
        if (film) film->node().destroy();
        UiFocus::set(focused.get());
        co_return "";
    }
};
}  // namespace

Routine<AdsSdk::Loaded> DesktopAds::Load(AdType, std::string) {
    co_return Loaded{make<IntermissionFilm>(), ""};
}

void AdsIntermission::fields(rec::Fields& v) { v("countdown", countdown)("length", length); }

void AdsIntermission::OnClickSkip() { skipped = Bec::Means(begun); }

Routine<bool> AdsIntermission::Play() {
    if (Button* skip = getInChildren<Button>()) skip->select();
    begun = Time::real;
    const double end = begun + length;
    while (Time::real < end && !skipped) {
        countdown->text = str(int(std::ceil(end - Time::real)));
        co_await nextFrame();
        skipped = skipped || Input::wentBack() || Input::wentDown(PadButton::Menu);
    }
    co_return !skipped;
}
