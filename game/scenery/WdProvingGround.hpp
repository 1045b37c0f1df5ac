#pragma once
#include <optional>

#include "engine/scene/SceneNode.hpp"
#include "game/world/WdSkillKey.hpp"
#include "game/world/WdVec.hpp"

class Text;
class WdEnemy;
class World;

/// Any skill against any enemies in the sparring ring, for those who make them:
/// `--scene=Test --skill=12:5,101:3 --enemy=105x6,190`. Whoever falls comes again. Keys and pad change what
/// is there: B (Q) goes to the next line of the panel, X (E) to its next choice.
class WdProvingGround : public Component {
  public:
    struct Fight {
        struct Group {
            int code = 0, count = 1;
        };
        int hero = 0;                    // 0: who the first skill belongs to
        std::vector<WdSkillKey> skills;  // the first is the weapon
        std::vector<int> helpers;
        int pet = 0;
        std::vector<Group> enemies;

        /// One option from the command line; answers what is wrong with it.
        std::string Read(const std::string& option, const std::string& value);
    };
    /// What the scene opens with. None: an empty screen with all services.
    static inline std::optional<Fight> wish;

    /// The hero of a fight with his skills and companions, and nobody else's.
    static void BringHero(World& world, const Fight& fight);
    /// A newcomer at that place who doesn't rise from the ground first.
    static Ref<WdEnemy> Put(World& world, int code, WdVec pos, bool boss = false);

    Ref<Text> panel;
    Fight fight;
    bool isReady = false;

    /// Brings hero, companions and enemies as `fight` says.
    void Begin();
    void onStart() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    enum Line { Skill, Level, Support, Pet, Enemy, Count, lines };
    Routine<> open();
    void bringEnemies();
    void clearEnemies();
    void choose(int step);
    void show();

    int line = Skill;
    float pause = 0;          // until the next enemies come
    bool isClearing = false;  // also whoever comes out of those who fall
};
