#pragma once
#include "game/app/UIPresenterBase.hpp"

class AccountService;

/// What scenes have in common, for the world scene. Saves the game before it is left.
class WorldUIPresenter : public UIPresenterBase {
    AutoWired<AccountService> accountService;

  public:
    Ref<SceneNode> devMessage;  // for developers only

    SceneType sceneType() const override { return SceneType::Intro; }
    void OnChangeScene(SceneType toScene) override;
    void onCreate() override;
    void fields(rec::Fields& v) override;
};
