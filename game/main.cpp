// The program: reads its options, opens the engine and shows the first scene.
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "engine/app/Device.hpp"
#include "engine/app/Engine.hpp"
#include "engine/core/Files.hpp"
#include "engine/core/Log.hpp"
#include "engine/draw/Sprite.hpp"
#include "engine/input/Input.hpp"
#include "engine/scene/Scenes.hpp"
#include "game/app/IntroUIPresenter.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/scenery/WdActRoomEditor.hpp"
#include "game/scenery/WdProvingGround.hpp"

namespace {
const char* help =
    "Mizzlewick, a game of rain, paint and umbrellas.\n"
    "\n"
    "  --size=720x1280         size of the window in pixels\n"
    "  --data=FOLDER           where settings and saved games lie\n"
    "  --scene=NAME            after the start another scene than the title\n"
    "  --area=Act1_2           shows this area, for level designers; arrow keys, drags and the wheel move "
    "the view\n"
    "  --hour=23               always this hour of the day there; else the hours pass\n"
    "  --seed=5                always the same map\n"
    "  --zoom=0.3              how near it is at first\n"
    "  --scene=Test            the proving ground: any skill against any enemies, chosen with Q and E, or "
    "by\n"
    "    --hero=12 --skill=12:5,101:3 --helper=13 --pet=1 --enemy=105x6,190\n"
    "  --mold=UI/NAME          no scene, but one template of the user interface\n"
    "  --frames=N              ends after N frames\n"
    "  --screenshot=FILE.png   saves the last of them\n"
    "  --fast                  doesn't wait: frame after frame, each 1/60 second of the game\n"
    "  --offscreen             no window\n"
    "  --no-sound\n"
    "  --log                   tells more than errors\n"
    "  --version\n"
    "  --help\n";

// What the command line asks for. When done is set, main returns status before the engine or any
// folder is touched.
struct Options {
    EngineOptions engine{.title = "Mizzlewick"};
    std::string data, scene, mold, screenshot;
    WdTrial::Place place;
    WdProvingGround::Fight fight;
    int frames = 0;
    bool done = false;  // nothing to play
    // The exit code that goes with done: 0 after --help and --version, 2 after a refused word.
    int status = 0;
    /// A new world, which takes the place of saved ones, in a folder that no game is played in.
    bool isTrial() const { return scene == "ActRoomEdit" || scene == "Test"; }
};

bool readSize(const std::string& text, EngineOptions& engine) {
    int end = 0;
    // The %n stores how many characters were read and doesn't count as a result, so 2 means both
    // numbers were found. Comparing it with the length refuses a tail: 720x1280px stops at 8 of 10
    // characters. A refused size may already stand in engine, which does no harm as the program
    // then ends.
    return std::sscanf(text.c_str(), "%dx%d%n", &engine.width, &engine.height, &end) == 2 &&
           end == int(text.size()) && engine.width >= 64 && engine.height >= 64 && engine.width <= 16384 &&
           engine.height <= 16384;
}

Options readOptions(int count, char** words) {
    Options o;
    // Doesn't leave the function: it marks the options as done, and the loop stops after the
    // current word.
    auto refuse = [&](const std::string& message) {
        std::fprintf(stderr, "%s\nSee --help.\n", message.c_str());
        o.done = true;
        o.status = 2;
    };
    // Starts at 1, as the first word is the name of the program.
    for (int i = 1; i < count && !o.done; ++i) {
        std::string word = words[i];
        size_t sign = word.find('=');
        // Splits at the first equals sign: --hero=12 gives --hero and 12. Without a sign the whole
        // word is the name and the value is empty.
        std::string name = word.substr(0, sign), value = sign == word.npos ? "" : word.substr(sign + 1);
        if (name == "--size") {
            if (!readSize(value, o.engine)) refuse("A size is written like --size=720x1280.");
        } else if (name == "--frames") {
            o.frames = std::atoi(value.c_str());
            // Text that is no number is read as 0 and so refused here as well.
            if (o.frames <= 0) refuse("A number of frames is written like --frames=60.");
        } else if (name == "--data" || name == "--scene" || name == "--mold" || name == "--screenshot") {
            if (value.empty()) refuse(name + " needs a value: " + name + "=…");
            (name == "--data"    ? o.data
             : name == "--scene" ? o.scene
             : name == "--mold"  ? o.mold
                                 : o.screenshot) = value;
        } else if (name == "--area" || name == "--hour" || name == "--seed" || name == "--zoom") {
            // The two dashes are cut off, so Read gets area or hour. It answers with the text of
            // what is wrong, empty when it took the value.
            if (std::string fault = o.place.Read(name.substr(2), value); !fault.empty()) refuse(fault);
        } else if (name == "--hero" || name == "--skill" || name == "--helper" || name == "--pet" ||
                   name == "--enemy") {
            if (std::string fault = o.fight.Read(name.substr(2), value); !fault.empty()) refuse(fault);
            // An option of the fight picks the scene by itself, so --scene=Test isn't needed with
            // it.
            o.scene = "Test";
        } else if (word == "--fast") {
            o.engine.ownClock = true;
        } else if (word == "--offscreen") {
            o.engine.offscreen = true;
        } else if (word == "--no-sound") {
            o.engine.sound = false;
        } else if (word == "--log") {
            log::quietBelow = LogType::Debug;
        } else if (word == "--help" || word == "--version") {
            // The joined version text lives until the end of the statement, which is long enough
            // for fputs.
            std::fputs(word == "--help" ? help : (Device::version + "\n").c_str(), stdout);
            o.done = true;
        } else {
            // The switches are compared with the whole word, so --fast=1 ends here too.
            refuse("There is no option " + word + ".");
        }
    }
    return o;
}

/// Where the desktop wants the data of its programs.
std::string usualDataFolder() {
    // A variable that is set but empty counts as missing. With HOME=/home/me alone the result is
    // /home/me/.local/share/mizzlewick; with neither, the path starts in the current folder.
    const char *data = std::getenv("XDG_DATA_HOME"), *home = std::getenv("HOME");
    if (data && *data) return std::string(data) + "/mizzlewick";
    return std::string(home && *home ? home : ".") + "/.local/share/mizzlewick";
}

/// Where nothing can be written one plays in a copy, which is answered and goes with the game. So does what
/// nobody plays while the game is open.
std::string openDataFolder(const Options& options) {
    namespace fs = std::filesystem;
    Files::data = options.data.empty() ? usualDataFolder() : options.data;
    if (Files::makeFolder(Files::data) && access(Files::data.c_str(), W_OK) == 0) {
        // An empty answer means that there is no copy. Main deletes the folder named here when it
        // ends, so the real one must not be returned.
        if (options.isTrial() || Files::claim(Files::data + "/lock")) return "";
        log::error("The game is open already, with the folder " + Files::data + '.');
        // Only a game with a window that shows a scene tells the player and stops here; offscreen
        // runs and molds go on with a copy.
        IntroUIPresenter::isOpenElsewhere = !options.engine.offscreen && options.mold.empty();
        if (IntroUIPresenter::isOpenElsewhere) return "";
    } else {
        log::error("The folder " + Files::data + " can't be written: nothing of this game will be kept.");
        PersistenceUtil::lockedFolder = Files::data;
    }
    std::error_code error;
    // The name must end in six X, which mkdtemp overwrites in place with a free name.
    std::string copy = (fs::temp_directory_path(error) / "mizzlewick-XXXXXX").string();
    if (!mkdtemp(copy.data())) return "";
    // Must run while Files::data still names the original. Errors land in the variable instead of
    // being thrown, so the game starts with whatever could be copied.
    fs::copy(Files::data, copy, fs::copy_options::recursive, error);
    return Files::data = copy;
}

}  // namespace

int main(int count, char** words) {
    // Must stand before readOptions, or it would undo what --log sets.
    log::quietBelow = LogType::Error;
    Options options = readOptions(count, words);
    if (options.done) return options.status;
    // An area outranks the options of a fight: the scene is no longer Test, so the fight isn't
    // handed on below.
    if (!options.place.key.IsEmpty()) options.scene = "ActRoomEdit";
    if (options.scene == "ActRoomEdit") WdActRoomEditor::wish = options.place;
    if (options.scene == "Test") WdProvingGround::wish = options.fight;
    // Asked after the scene is settled, since isTrial depends on it. With --data=/tmp/a and
    // --hero=12 the folder becomes /tmp/a/trial.
    if (options.isTrial())
        options.data = options.data.empty() ? WdTrial::dataFolder() : options.data + "/trial";
    if (!Engine::start(options.engine) || Sprites::under("ui").empty()) return 1;  // the log says why
    // Comes after the engine has started, so a failed start leaves neither a lock nor a copy
    // behind.
    const std::string copy = openDataFolder(options);
    IntroUIPresenter::firstScene = options.scene;
    TestUIPresenter::mold = options.mold;
    const std::string first = options.mold.empty() ? "Intro" : "Test";
    if (first == "Test") Files::makeFolder(URL::localRoot());  // as the intro does
    Scenes::load(first);
    Scenes::endFrame();
    // If the first scene didn't become active no frames are run, but the clean-up below still
    // takes place.
    int status = Scenes::active() == first ? 0 : 1;
    if (status == 0) Engine::run(options.frames);
    // Needs the engine, so it comes before the stop. A picture that can't be saved makes the whole
    // run count as failed.
    if (!options.screenshot.empty() && !Engine::screenshot(options.screenshot)) status = 1;
    Engine::stop();
    // Removed after the stop, when nothing of the game runs on it any more. Where copy is empty
    // the game used the real folder, which has to stay.
    if (!copy.empty()) Files::remove(copy);
    return status;
}
