/*
 * Reads YAML profiles and resolves references between them through a registry that maps a record
 * type to its folder and loader.
 */
#include "game/base/BlockProfile.hpp"

#include "engine/core/Files.hpp"
#include "engine/core/Yaml.hpp"

namespace {
struct Place {
    std::string folder;
    NamedProfiles::Find find;
};
std::map<const rec::Type*, Place>& places() {
    static auto& all = *new std::map<const rec::Type*, Place>;
    return all;
}
}  // namespace

NamedProfiles::NamedProfiles(const rec::Type& type, std::string folder, Find find) {
    places()[&type] = {std::move(folder), find};
}

bool readProfile(const std::string& path, void* object, const rec::Type& type) {
    std::string file = Files::resources() + "/" + path + ".yaml";
    if (!Files::exists(file)) return false;
    rec::YamlReader reader{"resources/" + path + ".yaml", {}, {}};
    reader.refer = [&](void* field, const rec::Type& wanted, const YAML::Node& name) {
        // With the folder World/Act/Room, the name Cellar becomes World/Act/Room/Cellar; its
        // loader may call readProfile again for that file before this one is finished. A type
        // without a registered folder can't be referred to by name.
        auto place = places().find(wanted.element);
        if (place == places().end()) reader.fail(name, "a map expected");
        std::string other = place->second.folder + "/" + name.Scalar();
        Ref<Object> found = place->second.find(other);
        if (!found) reader.fail(name, "there is no resources/" + other + ".yaml");
        wanted.set(field, found);
    };
    reader.read(rec::loadYaml(file), object, type);
    return true;
}
