#pragma once
#include "game/views/WdPxEffect.hpp"

/// All effects by their kind: templates among its children, and for all other kinds WdPxEffect::byName.
/// Stands at the origin: positions are those of the world.
class WdEffectFactory : public Component {
    AutoWired<GoPooler> goPooler;

  public:
    /// Ready to be placed, turned and played. None, and a line in the log, for a kind without template.
    Ref<WdPxEffect> GetEffect(WdEffectType type);
    void PlayEffect(WdEffectType type, Vec3 pos);
    void onCreate() override;

  private:
    std::map<WdEffectType, Ref<WdPxEffect>> molds;
};
