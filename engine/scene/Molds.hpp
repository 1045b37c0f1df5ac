#pragma once
// Object templates and scenes from data files.
//
// resources/Molds/UI/Common/AlertBox.yaml:
//
//     # What asks the player something
//     base: UI/Common/Panel            # optional: this one built upon
//     UiRect: {size: [520, 300]}       # keys with a capital: components with their authored fields
//     Image: {sprite: ui/panel/paper}
//     AlertBox: {text: Message, buttons: [Ok, Cancel]}
//     children:
//     - name: Message                  # with a base: a child of that name is changed, another one added
//       active: true                   # also: position, angles, scale, layer
//       Text: {text: "…"}
//     - name: Ok
//       base: UI/Common/Button
//       Button: {click: AlertBox.OnClick(1)}
//
// A reference to a node or component is written as the node's name or path inside the template ("Message",
// "Bottom/Ok"), "." for the own node; to another template as its path.
#include <string>

#include "engine/scene/SceneNode.hpp"

/// A loaded template: the path it was found by and the tree that copies are made of. Its hooks never run.
class Mold : public Object {
  public:
    std::string path;
    Ref<SceneNode> root;
};

class Molds {
  public:
    /// By path under resources/Molds, without ending. None is answered for a file that doesn't exist; a fault
    /// in the file throws DataError. Loaded once.
    static Mold* find(const std::string& path);
    /// The same, but a missing file is an error.
    static Mold& load(const std::string& path);
    /// Makes an active copy under a parent (none: in the active scene's root).
    static SceneNode* instantiate(const Mold& mold, SceneNode* parent = nullptr);
    static SceneNode* instantiate(const std::string& path, SceneNode* parent = nullptr);
};
