#pragma once
// The glasses of the Rain Organ and the water in them. The board has always changed already; what is shown
// catches up.
#include "engine/ui/Graphic.hpp"
#include "game/app/GoPooler.hpp"
#include "game/puzzle/PzTubeBoard.hpp"

class Button;
class PzTubeService;
class PzuTube;
class SoundService;

/// Where the glasses stand.
class PzuTubeGroup {
  public:
    Ref<PzuTube> selected;
    virtual ~PzuTubeGroup() = default;
    virtual void SetTargeted(PzuTube& tube) = 0;
};

/// One unit of a liquid.
class PzuTubeLiquid : public GoItem {
  public:
    Ref<Image> image;
    Ref<UiRect> rt;
    float fill = 1;  // the share of its height that is there

    void Display(Color color);
    Routine<> PlayPush();
    Routine<> PlayPop(std::function<void(float)> onUpdate);
    void onCreate() override;
    void fields(rec::Fields& v) override;
};

class PzuTube : public GoItem {
  public:
    enum class Side { Left, Right };  // to which it pours

    Ref<PzuTubeLiquid> mold;
    Ref<UiRect> flight;       // carries the glass to another; the place that is tapped stays
    Ref<UiRect> glass, body;  // what tilts; what the liquids stand in
    AutoWired<GoPooler> goPooler;
    AutoWired<PzTubeService> pzTubeService;
    AutoWired<SoundService> soundService;

    Ref<PzTube> tube;
    Ref<UiRect> rt;
    Ref<Button> button;
    std::vector<Ref<PzuTubeLiquid>> liquids;  // the lowest first
    Ref<PzuTubeGroup> group;
    float degree = 0;  // above 0: to the left
    Handle<> moveRoutine, pushRoutine, popRoutine;
    int height = 0;  // liquids that are shown
    Side side{};

    bool isPushing() const { return pushRoutine.running(); }
    bool isPouring() const { return popRoutine.running(); }
    void Display(Ref<PzTube> tube, Ref<PzuTubeGroup> group);
    /// Lifts it, or puts it back.
    void SetSelect(bool selected);
    void PopColors(PzuTube& to);
    void PushColors();
    void OnClickTube();
    void SetDegree(float to);
    void ArrangeLiquid();
    static float GetTargetDegree(int count);

    void OnGoingIntoPool() override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    void SetSide(Side side);
    void addLiquid(int colorKey);
    Routine<> MoveTo(Vec2 to);
    Routine<> PopRoutine(Ref<PzTube> to);
    Routine<> ReadyToPour(Ref<PzTube> to);
    Routine<> DoneToPour();
    Routine<> PushRoutine();
    Routine<> glide(Vec2 to, float toDegree);
};
