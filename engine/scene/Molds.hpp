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
// A reference to a node or component is written as the node's name or path ("Message", "Bottom/Ok"), "." for
// the own node. The nearest one is meant: below the own node, then below its parent, up to the template's
// root. A reference to another template is its path (fields of type Ref<Mold>, or Ref<SceneNode> and
// Ref<Component> when no node has that name). Pictures, sounds and clips are named; calls are written as in
// Action.hpp. With a base, a child may also be changed by its path (name: Bottom/Ok), and `name` of the
// template itself renames it.
//
// A fault in a file throws DataError with file and line.
#include <string>

#include "engine/scene/SceneNode.hpp"

/// A template: the path it was found by and the tree that copies are made of. The hooks of that tree never
/// run.
class Mold : public Object {
  public:
    std::string path;  // "UI/Common/AlertBox"
    /// Read from the file at the first call.
    SceneNode& root();

    /// For references in data files: the file must exist, but is read only when it is needed.
    static Ref<Mold> byName(std::string_view path);

  protected:
    void onKill() override;

  private:
    friend class Molds;
    std::string file_;
    Ref<SceneNode> root_;
    bool reading_ = false;
};

class Molds {
  public:
    /// By path under resources/Molds, without ending. None is answered for a file that doesn't exist. Read
    /// once.
    static Mold* find(const std::string& path);
    /// The same, but a missing file is an error.
    static Mold& load(const std::string& path);
    /// Makes an active copy under a parent (none: in the active scene's root).
    static SceneNode* instantiate(Mold& mold, SceneNode* parent = nullptr);
    static SceneNode* instantiate(const std::string& path, SceneNode* parent = nullptr);
    /// The tree that a text in the same form describes; not in any scene. `file` is for messages.
    static Ref<SceneNode> build(const std::string& yaml, const std::string& file,
                                const std::string& name = "");
    /// All paths, sorted; for checks of everything authored.
    static std::vector<std::string> all();
    /// Forgets what was read.
    static void clear();
};
