/*
 * Reads templates from YAML files and makes copies of their trees. Finding a template only checks
 * that its file exists; the first root() reads it and has a Builder make the tree, which is then
 * cloned for each instance and each `base`. The Builder first makes nodes and components with
 * fill(), putting their field maps aside, and then reads those maps with readFields(). Meanwhile
 * the reader calls back for references and calls, which are looked up from the component in
 * owner_.
 */
#include "engine/scene/Molds.hpp"

#include <filesystem>

#include "engine/core/Yaml.hpp"
#include "engine/scene/Action.hpp"
#include "engine/scene/Hooks.hpp"

namespace {
// Never destroyed: objects can't go after the core has.
auto& molds = *new std::map<std::string, Ref<Mold>>;

std::string folder() { return Files::resources() + "/Molds/"; }
// Without a slash, rfind gives npos, and npos + 1 is 0, so the whole path is kept:
// "UI/Common/Panel" gives "Panel", and "Panel" stays.
std::string lastPart(const std::string& path) { return path.substr(path.rfind('/') + 1); }

/// Builds the tree of one file: first all nodes and components, then their fields, which may refer to any of
/// them.
class Builder {
    struct Part {
        Component* component;
        YAML::Node fields;
    };
    rec::YamlReader reader_;
    std::vector<Part> parts_;
    Component* owner_ = nullptr;  // of the fields that are read

  public:
    explicit Builder(const std::string& file) {
        reader_.file = file;
        // Both callbacks hold `this`, so a Builder must stay where it was made.
        reader_.refer = [this](void* field, const rec::Type& type, const YAML::Node& name) {
            refer(field, type, name);
        };
        reader_.special = [this](const YAML::Node& node, void* value, const rec::Type& type) {
            if (&type != &rec::typeOf<Action>() || !node.IsScalar()) return false;
            if (node.Scalar().empty()) return true;
            try {
                *static_cast<Action*>(value) = Action::parse(node.Scalar(), *owner_);
            } catch (const std::runtime_error& e) {
                // The parser knows only the reason; failing here adds the place in the file.
                reader_.fail(node, e.what());
            }
            return true;
        };
    }

    Ref<SceneNode> build(const YAML::Node& yaml, const std::string& name) {
        Ref<SceneNode> root = start(yaml);
        // Replaces the name taken from the base, but a `name` in the file still wins, since fill()
        // comes later.
        if (!name.empty()) root->name = name;
        try {
            fill(*root, yaml, true);
            // Only now does every node of the file exist, so a field may refer to one that is
            // written further down.
            for (const Part& p : parts_) readFields(*p.component, p.fields);
        } catch (...) {
            root->destroy();
            throw;
        }
        return root;
    }

  private:
    /// A new node, or a copy of its base.
    Ref<SceneNode> start(const YAML::Node& yaml) {
        if (!yaml.IsMap()) {
            if (!yaml.IsNull()) reader_.fail(yaml, "a node is a map: name, position, components …");
            return make<SceneNode>();
        }
        YAML::Node base = yaml["base"];
        if (!base) return make<SceneNode>();
        Mold* mold = Molds::find(base.Scalar());
        if (!mold) reader_.fail(base, "there is no template \"" + base.Scalar() + '"');
        // Changes made by this file go to the copy and leave the base as it is for others.
        Ref<SceneNode> copy = mold->root().clone();
        copy->name = lastPart(base.Scalar());
        return copy;
    }

    void fill(SceneNode& node, const YAML::Node& yaml, bool mayRename) {
        // Children below this index came with the base, and only they can be changed by name. If
        // the base brings Message and Ok, this is 2: an entry Cancel becomes child 2, and a second
        // entry Cancel makes another node instead of changing the first.
        const size_t inherited = node.children().size();
        for (const auto& entry : yaml) {
            const std::string& key = entry.first.Scalar();
            const YAML::Node& value = entry.second;
            // isupper is undefined for negative values, which a plain char can have in UTF-8 text.
            if (!key.empty() && isupper(static_cast<unsigned char>(key[0]))) {
                parts_.push_back({component(node, entry.first), value});
            } else if (key == "name") {
                // For an inherited child, `name` is what it was found by, maybe a path such as
                // "Bottom/Ok", and must not become its name.
                if (mayRename) node.name = value.Scalar();
            } else if (key == "active") {
                node.setActive(read(value, true));
            } else if (key == "position") {
                node.setLocalPosition(read(value, node.localPosition()));
            } else if (key == "scale") {
                node.setLocalScale(read(value, node.localScale()));
            } else if (key == "angles") {
                node.setLocalAngles(read(value, node.localAngles()));
            } else if (key == "layer") {
                node.layer = read(value, 0);
            } else if (key == "children") {
                if (!value.IsNull() && !value.IsSequence()) reader_.fail(value, "a list of nodes expected");
                for (const YAML::Node& c : value) child(node, c, inherited);
            } else if (key != "base") {
                reader_.fail(entry.first,
                             "a node has no \"" + key + "\"; components start with a capital letter");
            }
        }
    }

    template <class T>
    T read(const YAML::Node& yaml, T value) {
        reader_.read(yaml, value);
        return value;
    }

    Component* component(SceneNode& node, const YAML::Node& name) {
        const rec::Registry::Entry* entry = rec::Registry::find(name.Scalar());
        // A component of exactly this class, say from the base, is used again, so the file
        // overrides single fields of it. An unknown class falls through to add(), whose error is
        // reported with its place.
        if (entry)
            for (const auto& c : node.components())
                if (c->componentClass().type == &entry->type()) return c;
        try {
            return node.add(name.Scalar());
        } catch (const std::runtime_error& e) {
            reader_.fail(name, e.what());
        }
    }

    /// Changes one of the children that came with the base, or adds one.
    void child(SceneNode& parent, const YAML::Node& yaml, size_t inherited) {
        YAML::Node name = yaml.IsMap() ? yaml["name"] : YAML::Node(YAML::NodeType::Null);
        std::string path = name && name.IsScalar() ? name.Scalar() : "";
        // Of "Bottom/Ok" only "Bottom" is looked up here, to learn whether it was inherited; the
        // full path is followed below.
        SceneNode* known = path.empty() ? nullptr : parent.child(path.substr(0, path.find('/')));
        if (known && known->siblingIndex() < inherited) {
            known = parent.childAt(path);
            if (!known) reader_.fail(name, "there is no node \"" + path + '"');
            if (yaml["base"]) reader_.fail(yaml["base"], "\"" + path + "\" is there already");
            return fill(*known, yaml, false);
        }
        Ref<SceneNode> made = start(yaml);
        made->setParent(&parent);
        if (!yaml.IsNull()) fill(*made, yaml, true);
    }

    void readFields(Component& c, const YAML::Node& yaml) {
        if (yaml.IsNull()) return;
        if (!yaml.IsMap()) reader_.fail(yaml, "a map of fields expected");
        owner_ = &c;
        const ComponentClass& type = c.componentClass();
        auto* object = static_cast<char*>(dynamic_cast<void*>(&c));
        for (const auto& entry : yaml) {
            const std::string& key = entry.first.Scalar();
            // Fields of the class come first: one that is itself called "enabled" hides the switch
            // that every component has.
            if (const rec::Field* f = type.type->field(key)) {
                reader_.read(entry.second, object + f->offset, *f->type);
            } else if (key == "enabled") {
                c.setEnabled(read(entry.second, true));
            } else {
                reader_.fail(entry.first, std::string(type.name) + " has no \"" + key + '"');
            }
        }
    }

    void refer(void* field, const rec::Type& type, const YAML::Node& yaml) {
        const std::string& name = yaml.Scalar();
        if (!yaml.IsScalar()) reader_.fail(yaml, "a name expected");
        // An empty name clears the reference, also one that came with the base.
        if (name.empty()) return void(type.set(field, nullptr));
        SceneNode* node = owner_->node().nearest(name);
        // Nodes of the own tree go before templates. The other file is read at once, so two
        // templates that refer to each other in this way end in the error of root().
        if (!node)
            if (Mold* mold = Molds::find(name)) node = &mold->root();
        if (!node) reader_.fail(yaml, "there is no node \"" + name + '"');
        // The field's type decides: if it doesn't take the node itself, the first component that
        // fits is used.
        if (type.set(field, node)) return;
        for (const auto& c : node->components())
            if (type.set(field, c)) return;
        reader_.fail(yaml, '"' + name + "\" is no " + std::string(type.name));
    }
};
}  // namespace

void Mold::onKill() {
    if (root_) Hooks::destroy(*root_);
}

SceneNode& Mold::root() {
    if (root_) return *root_;
    // Still set from an outer call when building this tree led back here, for example through a
    // chain of bases. Without the check that would recurse without end.
    if (reading_) throw DataError(file_ + ": the template contains itself");
    // Resets the flag on errors too, so that a later call tries to read the file again instead of
    // reporting a loop.
    struct Guard {
        bool& reading;
        ~Guard() { reading = false; }
    } guard{reading_ = true};
    std::string text;
    if (!Files::read(file_, text)) throw DataError(file_ + ": can't be read");
    root_ = Molds::build(text, file_, lastPart(path));
    return *root_;
}

Ref<Mold> Mold::byName(std::string_view path) { return Molds::find(std::string(path)); }

Mold* Molds::find(const std::string& path) {
    if (auto known = molds.find(path); known != molds.end()) return known->second;
    std::string file = folder() + path + ".yaml";
    // A missing file isn't remembered, so it is found once it exists.
    if (path.empty() || !Files::exists(file)) return nullptr;
    Ref<Mold> mold = make<Mold>();
    mold->path = path;
    mold->file_ = file;
    // Entered before it is read, so a template that leads back to itself meets this same object
    // and its reading_ flag.
    return molds[path] = mold;
}

Mold& Molds::load(const std::string& path) {
    if (Mold* mold = find(path)) return *mold;
    throw DataError("there is no template \"" + path + '"');
}

SceneNode* Molds::instantiate(Mold& mold, SceneNode* parent) {
    Ref<SceneNode> copy = mold.root().clone();
    // A copy is active even if the template's root says `active: false`. This comes before the
    // parent is set, so the copy joins it as an active node.
    copy->setActive(true);
    copy->setParent(parent);
    return copy;
}

SceneNode* Molds::instantiate(const std::string& path, SceneNode* parent) {
    return instantiate(load(path), parent);
}

Ref<SceneNode> Molds::build(const std::string& yaml, const std::string& file, const std::string& name) {
    try {
        return Builder(file).build(rec::parseYaml(yaml, file), name);
    } catch (const YAML::Exception& e) {
        throw DataError(str(file, ':', e.mark.line + 1, ": ", e.msg));
    }
}

std::vector<std::string> Molds::all() {
    namespace fs = std::filesystem;
    std::vector<std::string> paths;
    std::error_code error;
    // With the error code, a missing folder gives an empty list instead of an exception.
    for (const auto& entry : fs::recursive_directory_iterator(folder(), error)) {
        if (entry.path().extension() != ".yaml") continue;
        // Gives the form that find() takes: "UI/Common/AlertBox.yaml" becomes
        // "UI/Common/AlertBox".
        std::string path = fs::relative(entry.path(), folder(), error).replace_extension().string();
        paths.push_back(path);
    }
    // The order in which a directory is walked is unspecified.
    std::sort(paths.begin(), paths.end());
    return paths;
}

void Molds::clear() { molds.clear(); }
