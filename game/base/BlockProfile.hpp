#pragma once
// Authored profiles: own parameters and an ordered list of blocks, each with parameters of its own.
//
//     struct WdApBlock : Block {};                                // what one family of blocks has in common
//     struct WdApCave : WdApBlock { int roomCount = 5; void fields(rec::Fields& v) {…} };
//     BLOCK(WdApCave, "Cave");                                    // in the source file, see BlockMenu.hpp
//     struct WdAreaProfile : BlockProfile<WdApBlock> {
//         int enemyLevel = 0;
//         void fields(rec::Fields& v) { v("blocks", blocks)("enemyLevel", enemyLevel); }
//     };
//     Ref<WdAreaProfile> profile = LoadProfile<WdAreaProfile>("World/Act/Area/Act1_2");
#include <string>
#include <typeinfo>
#include <unordered_map>
#include <vector>

#include "engine/core/Object.hpp"
#include "engine/core/Record.hpp"

struct Block : Object {};

template <class T>
struct BlockProfile : Block {
    std::string name;  // of its file, without ending
    std::vector<Ref<T>> blocks;

    /// The first block of exactly this class, or none.
    template <class K>
    Ref<K> GetBlock() const {
        for (const Ref<T>& block : blocks)
            if (typeid(*block) == typeid(K)) return Ref<K>(static_cast<K*>(block.get()));
        return {};
    }
    template <class K>
    std::vector<Ref<K>> GetBlocks() const {
        std::vector<Ref<K>> found;
        for (const Ref<T>& block : blocks)
            if (typeid(*block) == typeid(K)) found.emplace_back(static_cast<K*>(block.get()));
        return found;
    }
};

/// Fills an object from a YAML file of the resources. False when there is no such file; a fault in it throws.
bool readProfile(const std::string& path, void* object, const rec::Type& type);

/// A profile by its path without ending, or none. All who ask share it, so it is only read.
template <class T>
Ref<T> LoadProfile(const std::string& path) {
    static auto& loaded = *new std::unordered_map<std::string, Ref<T>>;
    if (auto known = loaded.find(path); known != loaded.end()) return known->second;
    Ref<T> profile = make<T>();
    profile->name = path.substr(path.rfind('/') + 1);
    if (!readProfile(path, profile.get(), rec::typeOf<T>())) return nullptr;  // later it may be there
    return loaded[path] = profile;
}

/// In a source file: other profiles refer to those of this class by name, and these lie in one folder.
///     PROFILES(WdRoomProfile, "World/Act/Room");          // "profile: Cellar" is World/Act/Room/Cellar.yaml
#define PROFILES(Class, folder) static const NamedProfiles profiles_##Class = NamedProfiles::of<Class>(folder)

struct NamedProfiles {
    using Find = Ref<Object> (*)(const std::string& path);
    NamedProfiles(const rec::Type& type, std::string folder, Find find);

    template <class T>
    static NamedProfiles of(const char* folder) {
        return {rec::typeOf<T>(), folder,
                [](const std::string& path) -> Ref<Object> { return LoadProfile<T>(path); }};
    }
};
