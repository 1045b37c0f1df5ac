#pragma once
// Speech balloons.
#include "game/app/GoEffect.hpp"
#include "game/app/TextOutFitter.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdUnit.hpp"

class SoundService;
class WduScriptCropBox;
class World;
class WorldService;

/// Follows a unit and says one line after the other; the player turns each of them over.
class WduTalkBox : public GoItem {
    AutoWired<WorldService> worldService;
    AutoWired<GoPooler> goPooler;
    AutoWired<SoundService> soundService;

  public:
    // Authored
    Ref<UiRect> _anchor;
    Ref<TextOutFitterLimit> _talker;
    Ref<Text> _message;
    Ref<TextOutFitterLimit> _textFitter;
    Ref<Image> _background, _pointer, _doneIcon;
    Ref<WduScriptCropBox> bars;  // over which nobody can read
    Color heroBgColor, npcBgColor, enemyBgColor;
    Color brightNameColor, darkNameColor;  // on a dark and on a bright balloon
    Vec2 offset;                           // from the point over the unit's head

    bool isDone() const { return done; }  // the line is written
    bool isPlaying() const { return playing; }
    bool read = false;
    bool isShown = false;
    std::function<void(WduTalkBox&)> onReturn;
    Ref<WdUnit> unit;

    /// Until the last line was read. `speed`: letters a second. Ends as well when the balloon is taken back.
    Routine<> Play(Ref<WdUnit> unit, std::string talker, std::string dialog, float speed);
    void NextTalk() { read = read || done; }
    void SetBackgroundColor(const WdUnit& unit);
    void SetText(const std::string& text);
    /// From the middle of the screen, in units of the canvas.
    Vec2 GetTargetPosition() const;
    /// Beside the unit, inside the screen; the tail points at the unit as far as it can.
    void ArrangePosition();

    void OnGoingIntoPool() override;
    void onCreate() override;
    void onLate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> speak(std::string talker, std::string dialog, float speed);
    Routine<> PlayTalk(std::string talk, float speed);
    void hush();
    void showName(const std::string& name);

    Ref<Canvas> canvas;
    GoItemRef<GoSfx> sound;
    Vec2 padding;
    float minWidth = 0;
    bool done = false, playing = false;
};

class WduTalkBoxPooler : public Component {
    AutoWired<GoPooler> goPooler;

  public:
    Ref<WduTalkBox> _talkBoxMold;
    std::vector<Ref<WduTalkBox>> talkBoxes;  // those in use

    void Boot(World& world);
    bool isPlaying() const { return !talkBoxes.empty(); }
    Ref<WduTalkBox> GetTalkBalloon();
    /// Every balloon that is written out goes on.
    void NextTalk();
    /// Nobody says anything any more.
    void Clear() { goPooler->Return(talkBoxes, false); }
    void fields(rec::Fields& v) override;

  private:
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { Clear(); }
};
