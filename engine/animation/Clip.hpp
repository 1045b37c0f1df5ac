#pragma once
// Animations are data. A set of clips is a file under resources/Clips, or, where there is none, what the art
// holds under that name: "enemy/105" has the clips Idle, Walk, Attack1 …
//
//     base: enemy/105                          # optional: its clips, some of them replaced or added
//     Hop:
//       loop: true
//       length: 0.5                            # optional: else up to the last key
//       frames: {sprites: enemy/105/Walk, ms: 80}
//       keys:
//       - {node: Core, position: {0: [0, 0], 0.25: [0, 1], 0.5: [0, 0]}, ease: smooth}
//       - {node: Shadow, visible: {0: true, 0.1: false}}
//       events:
//       - {at: 0.2, call: OnSoundFx, text: Hop}
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Object.hpp"
#include "engine/core/Record.hpp"
#include "engine/core/Vec.hpp"

/// Delivered by name to the components on the animator's own node, as Action.hpp describes.
struct ClipEvent {
    float at = 0;
    std::string call = "OnAnimEvent", text;
    void fields(rec::Fields& v);
};

/// Values of one child node over time.
struct ClipTrack;

class Clip : public Object {
  public:
    ~Clip() override;
    std::string name;
    float length = 0;  // seconds
    bool loop = false;
    std::vector<ClipEvent> events;  // by time
    std::vector<ClipTrack> tracks;
};

/// Clips by the names of the states that play them.
class ClipSet : public Object {
  public:
    std::string name;
    std::vector<Ref<Clip>> clips;

    Clip* find(std::string_view state) const;
    bool has(std::string_view state) const { return find(state); }
    /// 0 without a clip of that name.
    float length(std::string_view state) const;
    static Ref<ClipSet> byName(std::string_view name);
};
