#pragma once
#include "game/app/GoEffect.hpp"
#include "game/app/TextOutFitter.hpp"

class SoundService;

/// What nobody in particular says, in a box of its own. The player turns the lines over.
class WduMonologue : public Component {
    AutoWired<SoundService> soundService;

  public:
    // Authored
    Ref<Text> _message;
    Ref<TextOutFitterLimit> _textFitter;
    Ref<Image> _doneIcon;

    bool isDone = false;  // the line is written
    bool isPlaying = false;
    bool read = false;

    /// `speed`: times a second that two more letters come. `waits`: a line stays until it was read, else only
    /// as long as that takes.
    Routine<> Play(std::string dialog, float speed, bool waits = true);
    void Read() { read = read || isDone; }
    /// Whatever is left to say.
    void Close() { speech.stop(); }
    void SetText(const std::string& text);

    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> speak(std::string dialog, float speed, bool waits);
    Routine<> PlayTalk(std::string talk, float speed);
    Ref<Canvas> canvas;
    Handle<> speech;
};

/// The black bars of a scene. Each hangs outside the screen by its inner edge.
class WduScriptCropBox : public Component {
  public:
    Ref<UiRect> top, bottom;
    bool isShown = false;
    float freePart = 1;  // of the height, once they have come

    /// `size`: units of the height that stay free.
    void Show(int size, float duration);
    void Hide(float duration);
    /// How far the bars reach into the picture now.
    float thickness() const { return std::max(0.f, -top->anchoredPosition().y); }

    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> MoveRoutine(float duration, float to, bool leave);
    Ref<Canvas> canvas;
    Handle<> moveRoutine;
};
