#pragma once
#include <string>
#include <vector>

#include "engine/core/Log.hpp"
#include "game/base/BeanContainer.hpp"

class UIPresenterBase;
using UIPresenter = UIPresenterBase;

ENUM(Phase, Development, Production)

struct Version {
    int major = 0, minor = 0, patch = 0;

    Version() = default;
    /// Three numbers with dots between them; anything else is 0.0.0.
    explicit Version(const std::string& text);
    std::string ToString() const;
};

/// What the makers tell all games from afar. Nobody does so far.
struct Config : Object {
    struct Links {
        std::string ios, android;
    } minVersion, downloadUrl;
    struct Message {
        std::string lang, title, body;
    };
    struct {
        bool on = false;
        std::vector<Message> messages;
    } maintenance;
    struct {
        std::string homepage;
    } url;
    struct {
        std::string apiServer, shopServer;
    } connections;
    std::vector<std::string> features;

    const std::string& GetDownloadUrl() const { return downloadUrl.android; }
    bool IsFeatureOn(const std::string& feature) const;
};

/// State of the whole program.
class App : public Object {
  public:
    static inline Phase phase = Phase::Production;
    static inline Version version;
    /// The start is through. Scenes opened before it lead to the intro.
    static inline bool ready = false;
    /// The presenter of the present scene: alerts, scene switches, waiting panel. None between two scenes.
    static inline Ref<UIPresenter> mainUI;
    static inline Ref<Config> config;

    bool Initialize();
    /// Shows errors that reached the main loop to the player.
    static void HandleException(const LogRecord& record);
    /// Once in each scene: that what he does isn't kept, for the reason in this text. True: the game is about
    /// to end, and he wants another attempt.
    static bool TellOfLoss(const std::string& why, const std::string& where);
};
