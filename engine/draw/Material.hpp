#pragma once
#include "engine/core/Record.hpp"
#include "engine/core/Vec.hpp"

/// How a picture is coloured. Each renderer has one of its own: a copy is made by assigning. Looks that many
/// share have names, in resources/Materials.yaml: `material: Grey`.
class Material : public Object {
  public:
    Color color{1, 1, 1, 1};         // multiplied, together with the colour of the renderer itself
    Color tint{0, 0, 0, 1};          // added; black changes nothing, white makes all white
    Color outlineColor{0, 0, 0, 0};  // drawn one art pixel around the picture; clear: none
    Vec2 offset;                     // of a repeating picture, in parts of its size
    float grey = 0;                  // 1: without colours of its own, before `color` and `tint`
    bool glow = false;               // adds to what lies behind instead of covering it
    bool lit = true;                 // false: bright whatever the darkness around

    void fields(rec::Fields& v);
    /// None for an unknown name.
    static Ref<Material> byName(std::string_view name);
    static bool fromText(std::string_view name, Material& copy);
};
