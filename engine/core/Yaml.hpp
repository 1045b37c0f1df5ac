#pragma once
// Authored files: YAML over the field tables of Record.hpp, with file and line in every message.
#include <yaml-cpp/yaml.h>

#include <functional>
#include <string>

#include "engine/core/Record.hpp"

namespace rec {
struct YamlReader {
    std::string file;  // for messages
    /// Fills a field that refers to something by name (a node, a component, a picture, another file).
    std::function<void(void* field, const Type& type, const YAML::Node& name)> refer;
    /// Values that the caller reads itself; false: the usual way.
    std::function<bool(const YAML::Node& node, void* value, const Type& type)> special;
    /// Keys that the caller reads itself.
    std::function<bool(const std::string& key)> ignores;

    /// Fills a value in place. Records: maps by member name, sequences by order ([x, y]) or a short text
    /// form. A reference to a record: a map; its key "block" names a registered class. An unknown key is an
    /// error.
    void read(const YAML::Node& node, void* object, const Type& type) const;
    template <class T>
    void read(const YAML::Node& node, T& object) const {
        read(node, &object, typeOf<T>());
    }
    [[noreturn]] void fail(const YAML::Node& at, const std::string& message) const;

  private:
    void readRecord(const YAML::Node& node, void* object, const Type& type) const;
    void readReference(const YAML::Node& node, void* field, const Type& type) const;
};

/// Reads and parses a file; throws DataError.
YAML::Node loadYaml(const std::string& file);
YAML::Node parseYaml(const std::string& text, const std::string& file);
}  // namespace rec
