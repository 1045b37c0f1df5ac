/*
 * Reads the named materials from one YAML file at the first request and serves them from memory
 * afterwards.
 */
#include "engine/draw/Material.hpp"

#include "engine/core/Files.hpp"
#include "engine/core/Yaml.hpp"

void Material::fields(rec::Fields& v) {
    v("color", color)("tint", tint)("outlineColor", outlineColor)("offset", offset)("grey", grey)(
        "glow", glow)("lit", lit);
}

Ref<Material> Material::byName(std::string_view name) {
    // The map is never freed, so no destructor takes the materials away while the program ends.
    static auto& known = *new std::map<std::string, Ref<Material>, std::less<>>;
    static bool read = false;
    if (!read) {
        // Set before loading, so the file isn't read again even if it yields nothing.
        read = true;
        std::string file = Files::resources() + "/Materials.yaml";
        rec::YamlReader reader{.file = file};
        for (const auto& entry : rec::loadYaml(file)) {
            Ref<Material>& material = known[entry.first.Scalar()] = make<Material>();
            reader.read(entry.second, *material);
        }
    }
    auto found = known.find(name);
    return found == known.end() ? Ref<Material>() : found->second;
}

bool Material::fromText(std::string_view name, Material& copy) {
    Ref<Material> found = byName(name);
    // An unknown name leaves the caller's material as it was.
    if (found) copy = *found;
    return bool(found);
}
