#pragma once
#include <map>

#include "engine/draw/Sprite.hpp"
#include "game/base/BeanContainer.hpp"

/// All pictures of one name: "ui/shadow" are ui/shadow/1, ui/shadow/2 …
class AtlasPooler : public Object {
  public:
    /// Looked for once; empty where there are none.
    const std::vector<Ref<Sprite>>& GetAtlas(const std::string& name) {
        const auto [atlas, isNew] = atlasSet.try_emplace(name);
        if (isNew) atlas->second = Sprites::under(name);
        return atlas->second;
    }

  private:
    std::map<std::string, std::vector<Ref<Sprite>>> atlasSet;
};
