#include "game/base/BlockProfile.hpp"

#include "engine/core/Files.hpp"
#include "engine/core/Yaml.hpp"

bool readProfile(const std::string& path, void* object, const rec::Type& type) {
    std::string file = Files::resources() + "/" + path + ".yaml";
    if (!Files::exists(file)) return false;
    rec::YamlReader reader{"resources/" + path + ".yaml", {}, {}};
    reader.read(rec::loadYaml(file), object, type);
    return true;
}
