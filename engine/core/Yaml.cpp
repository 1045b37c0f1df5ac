#include "engine/core/Yaml.hpp"

#include "engine/core/Files.hpp"

namespace rec {

void YamlReader::fail(const YAML::Node& at, const std::string& message) const {
    int line = at.Mark().line;
    throw DataError(file + (line >= 0 ? ":" + std::to_string(line + 1) : "") + ": " + message);
}

void YamlReader::readRecord(const YAML::Node& node, void* object, const Type& type) const {
    auto member = [&](const Field& f) { return static_cast<char*>(object) + f.offset; };
    if (node.IsSequence()) {
        if (node.size() > type.fields.size())
            fail(node, "at most " + std::to_string(type.fields.size()) + " values expected");
        for (size_t i = 0; i < node.size(); ++i) read(node[i], member(type.fields[i]), *type.fields[i].type);
    } else if (node.IsMap()) {
        for (const auto& entry : node) {
            auto key = entry.first.as<std::string>();
            if (key == "block" || (ignores && ignores(key))) continue;
            const Field* f = type.field(key);
            if (!f) fail(entry.first, std::string(type.name) + " has no \"" + key + "\"");
            read(entry.second, member(*f), *f->type);
        }
    } else if (!node.IsNull() && !(type.fromText && type.fromText(node.Scalar(), object))) {
        fail(node, "\"" + node.Scalar() + "\" is no " + std::string(type.name));
    }
    if (!type.afterRead) return;
    try {
        type.afterRead(object);
    } catch (const DataError&) {
        throw;
    } catch (const std::exception& e) {
        fail(node, e.what());
    }
}

void YamlReader::readReference(const YAML::Node& node, void* field, const Type& type) const {
    if (node.IsNull()) {
        type.set(field, nullptr);
        return;
    }
    if (!node.IsMap()) {
        if (type.byName && node.IsScalar()) {
            // "Ref<Sprite>"
            std::string wanted(type.name.substr(4, type.name.size() - 5));
            if (!type.byName(node.Scalar(), field) && !node.Scalar().empty())
                fail(node, "there is no " + wanted + " \"" + node.Scalar() + "\"");
            return;
        }
        if (refer) return refer(field, type, node);
        if (type.element && type.element->fromText)
            return readRecord(node, type.fill(field, false), *type.element);
        fail(node, "a map expected");
    }
    if (YAML::Node name = node["block"]) {
        const Registry::Entry* entry = Registry::find(name.Scalar());
        if (!entry) fail(name, "there is no \"" + name.Scalar() + "\"");
        Ref<Object> made = entry->make();
        if (!type.set(field, made)) fail(name, "\"" + name.Scalar() + "\" doesn't belong here");
        // Fields are described relative to the class itself, which need not start where Object does.
        return readRecord(node, dynamic_cast<void*>(made.get()), entry->type());
    }
    if (!type.fill) fail(node, "a name expected");
    readRecord(node, type.fill(field, false), *type.element);
}

void YamlReader::read(const YAML::Node& node, void* object, const Type& type) const {
    if (special && special(node, object, type)) return;
    switch (type.kind) {
        case Kind::Record:
            return readRecord(node, object, type);
        case Kind::Ref:
            return readReference(node, object, type);
        case Kind::List:
            type.clear(object);
            if (node.IsNull()) return;
            if (!node.IsSequence()) fail(node, "a list expected");
            for (const YAML::Node& item : node) {
                void* element = type.add(object, nullptr);
                read(item, element, *type.element);
                if (type.added) type.added(object, element);
            }
            return;
        case Kind::Map:
            type.clear(object);
            if (node.IsNull()) return;
            if (!node.IsMap()) fail(node, "a map expected");
            for (const auto& entry : node) {
                std::string name = entry.first.as<std::string>();
                alignas(8) char key[64] = {};
                const void* keyValue = type.key->kind == Kind::String ? static_cast<const void*>(&name) : key;
                if (keyValue == key && !readText(name, key, *type.key))
                    fail(entry.first, "\"" + name + "\" is no " + std::string(type.key->name));
                read(entry.second, type.add(object, keyValue), *type.element);
            }
            return;
        default:
            if (node.IsNull()) return;
            if (!node.IsScalar() || !readText(node.Scalar(), object, type))
                fail(node, (node.IsScalar() ? "\"" + node.Scalar() + "\" is no " : "expected ") +
                               std::string(type.name));
    }
}

YAML::Node parseYaml(const std::string& text, const std::string& file) {
    try {
        return YAML::Load(text);
    } catch (const YAML::Exception& e) {
        throw DataError(file + ":" + std::to_string(e.mark.line + 1) + ": " + e.msg);
    }
}

YAML::Node loadYaml(const std::string& file) {
    std::string text;
    if (!Files::read(file, text)) throw DataError(file + ": can't be read");
    return parseYaml(text, file);
}
}  // namespace rec
