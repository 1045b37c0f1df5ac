#pragma once
// Animations are data. A set of clips is a file under resources/Clips, or, where there is none, what the art
// holds under that name: "enemy/105" has the clips Idle, Walk, Attack1 …
//
//     base: enemy/105                  # optional: its clips; those named here replace or join them
//     Hop:
//       loop: true
//       sprites: enemy/105/Walk        # one after the other, in their own time or `ms` for each
//       ms: 80
//       length: 0.5                    # optional: else up to the last picture, key or event
//       keys:                          # values of nodes below the animator, by seconds
//       - {node: Core, position: {0: [0, 0], 0.25: [0, 1], 0.5: [0, 0]}}
//       - {node: Shadow, visible: {0: true, 0.1: false}}
//       events:                        # calls of the components on the animator's own node, see Action.hpp
//       - {at: 0.2, call: OnSoundFx, text: Hop}
//
// What is heard of the art's own clips stands in resources/Clips/sounds.yaml.
#include "engine/draw/Sprite.hpp"

struct ClipEvent {
    float at = 0;
    std::string call = "OnAnimEvent", text;
    void fields(rec::Fields& v);
};

/// Values of one node over time. Pictures and visibility jump, all else goes evenly from key to key.
struct ClipTrack {
    std::string node;  // name or path; empty: the animator's own, and for pictures the first that shows one
    std::map<float, Ref<Sprite>> sprite;
    std::map<float, Vec2> position, scale;
    std::map<float, float> angle;
    std::map<float, Color> color;
    std::map<float, bool> visible;
    void fields(rec::Fields& v);
    float end() const;
};

class Clip : public Object {
  public:
    std::string name;
    float length = 0;  // in seconds
    bool loop = false;
    std::vector<ClipTrack> tracks;
    std::vector<ClipEvent> events;  // in the order of their times

    /// Pictures one after the other; each may raise the event "OnAnimEvent" with its own text.
    void show(const std::vector<Ref<Sprite>>& sprites, int ms = 0);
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

    /// None for an unknown name; a fault in the file throws DataError. Read once.
    static Ref<ClipSet> byName(std::string_view name);
    static void clear();
};
