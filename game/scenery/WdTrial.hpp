#pragma once
#include "game/world/WdAreaKey.hpp"

class WdAreaProfile;

/// A game that begins anywhere, for tests and for those who make areas and fights.
class WdTrial {
  public:
    /// `--area=Act1_2 --hour=23 --seed=5 --zoom=0.3`
    struct Place {
        WdAreaKey key;
        int hour = -1;  // of the world's day; -1: as a new world begins
        int seed = 0;   // of the map; 0: another one each time
        float zoom = 1;

        /// One option from the command line; answers what is wrong with it.
        std::string Read(const std::string& option, const std::string& value);
    };

    /// "Act1_2"; party floors with their kind: "Act101_3_Battle". Throws for anything else.
    static WdAreaKey ReadKey(const std::string& name);
    /// All maps of the area come out alike from now on.
    static void SetSeed(const WdAreaProfile& profile, int seed);
    /// Makes a new world that begins there, in place of all that are saved. The services must be up.
    static void ReadyWorld(const Place& place);
    /// The story doesn't begin by itself: its scenes hold the world that somebody wants to try.
    static void ForgetScenes();
    /// For the data of trials: the player's own stay as they are.
    static std::string dataFolder();
};
