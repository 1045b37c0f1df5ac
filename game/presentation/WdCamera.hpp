#pragma once
#include "engine/draw/Camera.hpp"
#include "game/base/Ease.hpp"
#include "game/base/Utilities.hpp"
#include "game/world/WdUnit.hpp"

class WdCamEvo;
class WdCamMask;
class WdLifeAlert;
class WdUnitRadar;
class World;

/// The eye of the world scene. Its node follows its targets, calmly; the camera itself hangs below on
/// `anchor`, which shakes.
class WdCamera : public Component {
  public:
    using Targets = std::vector<Ref<WdICamTarget>>;

    // Authored
    Ref<Camera> cam;
    Ref<SceneNode> anchor;
    Ref<WdCamMask> blackMask;
    Ref<WdCamEvo> evo;
    Ref<WdUnitRadar> radar;  // the units in view
    Ref<WdLifeAlert> lifeAlert;

    Targets targets;
    float baseSize = 5;  // of half the view's height at zoom 1

    void Boot(World& world);

    // Whom it looks at. Both answer whom it looked at before; `easing`: seconds, 0: at once; `stay`: how long
    // it stands still before.
    Targets SetTarget(Ref<WdICamTarget> target, float easing);
    Targets SetTargets(Targets list, float easing, float stay = 0);
    /// The next picture is where the targets are, without delay.
    void ResetEasing() { filter.Clear(); }

    /// 1: the normal view; greater: closer. Game time.
    void Zoom(EaseType easeType, float duration, float zoom);
    /// The zoom at which the area is mostly seen: its pictures are sharp there. After the view began to go
    /// there.
    void SetAreaZoom(float zoom);
    /// Nods closer and back.
    void PlayZoomInAndBackEffect();
    void PlayShake(WdCamShake preset);
    void PlayShake(float magnitude, float duration, int wave);
    /// From 0 to 1, as the player wants it.
    void SetShakeMagnitudeScaler(float scaler) { shakeMagnitudeScaler = scaler; }

    float orthographicSize() const { return cam->orthographicSize; }
    /// Half of what is seen at zoom 1, in world units.
    Vec2 GetScreenSize() const;
    void SetColorFilter(Color color) { cam->colorFilter = color; }
    Color GetColorFilter() const { return cam->colorFilter; }
    /// -100: grey, 0: as it is. Real time.
    void SetSaturation(float value, float easing);
    void SetBackgroundColor(Color color) { cam->clearColor = color; }

    void TurnOnLifeAlert();
    void TurnOffLifeAlert();

    void onStart() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    /// Pixels of the screen, each way, for one of the pictures.
    struct PixelSize {
        float plain = 0;   // at zoom 1
        float inArea = 0;  // at the zoom at which the area is mostly seen
        bool operator==(const PixelSize&) const = default;
    };
    PixelSize sharpSize() const;
    void RefreshSize(bool easing);
    void show(PixelSize size);
    void OnResize();
    void seeAll();
    /// What the view has when it doesn't move.
    float restSize() const;
    void UpdatePosition();
    Vec3 focus() const;
    Routine<> EasingTarget(float duration, float stay);
    Routine<> zoomInAndBack();
    Routine<> Shake(float magnitude, float duration, int wave);

    bool ready = false;
    float shakeMagnitudeScaler = 1, zoom = 1, areaZoom = 1;
    PixelSize pixels, wantedPixels;  // now and soon
    AverageFilterVector3 filter{0.25f};
    Handle<> shakeRoutine, zoomRoutine, focusRoutine, saturationRoutine, sizeRoutine;
};
