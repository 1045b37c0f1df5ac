#pragma once
// Files of the game: saves, settings, authored texts.
#include <functional>
#include <optional>
#include <string>

#include "engine/core/Salvage.hpp"

/// Where everything lies.
struct URL {
    static inline std::string phase = "Production";
    static inline std::string apiHost = "https://account.mizzlewick.invalid";

    static std::string localRoot();
    static std::string localSetting();
    /// On a desktop it says who the player is.
    static std::string localSignIn();
    static std::string localAccount() { return localRoot() + "/account"; }
    static std::string localAccountPrev() { return localAccount() + ".prev"; }
    /// An imported account with its game, until a world of it has started. So long the player's own stay.
    static std::string localAccountImported() { return localAccount() + ".imported"; }
    static std::string localSlots() { return localRoot() + "/slots"; }
    static std::string localSlotsPrev() { return localSlots() + ".prev"; }
    // Of the account server, for a user
    static std::string apiAccountLoad(const std::string& id) { return apiHost + "/account/" + encode(id); }
    static std::string apiAccountSave(const std::string& id) {
        return apiHost + "/account/save/" + encode(id);
    }
    static std::string apiAccountDelete(const std::string& id) {
        return apiHost + "/account/delete/" + encode(id);
    }
    /// A text as a part of an address: what means something there is written as %XX.
    static std::string encode(const std::string& text);
};

/// Reading answers an empty text or none when it fails, writing false. Failures are logged.
struct PersistenceUtil {
    /// Called whenever a text isn't kept or can't be used, with the key of what to tell the player and the
    /// place. True: he may have changed that, and it's tried again.
    static inline bool (*onLoss)(const std::string& why, const std::string& where) = nullptr;
    /// The player's folder while the game plays in a copy of it, since nothing can be written there.
    static inline std::string lockedFolder;

    static bool SaveTextFile(const std::string& path, const std::string& text);
    static std::string LoadTextFile(const std::string& path);
    /// An authored text by its path without ending: "Rules/Skill".
    static std::string LoadTextResource(const std::string& path);
    static std::optional<std::string> ReadBinaryResource(const std::string& path);
    static std::optional<std::string> ReadBinaryFile(const std::string& path);
    static bool WriteBinaryFile(const std::string& path, const std::string& data);
    static bool DeleteFile(const std::string& path);
    static void CreateFolder(const std::string& path);
    static void DeleteFolder(const std::string& path);
    static void MoveFile(const std::string& from, const std::string& to);

    /// Replaces `path` by a new generation, a JSON object that gets a sum of its letters as its last value,
    /// and keeps the old one as `previous`, if that isn't empty. Whenever the game is cut off, `path` is
    /// complete: the old text or the new one. False, with nothing changed, when the new text can't be
    /// written.
    static bool SaveGeneration(const std::string& path, const std::string& previous, const std::string& text);
    /// Lets `use` read the text of `path`, or that of `previous` when the first is torn or its sum is wrong;
    /// then `previous` takes its place. When neither is as it was written, it reads the one with more in it.
    /// Whatever isn't whole, perhaps since a newer version wrote it, is put aside. Throws when a file is
    /// there but can't be read, since it is somebody else's or the disk has a fault: it isn't missing, and no
    /// new game may take its place. At the second attempt `previous` does.
    static void LoadGeneration(const std::string& path, const std::string& previous,
                               const std::function<rec::Damage(const std::string& text)>& use);
    static void DeleteGenerations(const std::string& path, const std::string& previous);
    /// Keeps a file that can't be used as `path`.damaged, `path`.damaged2 and so on: none takes another's
    /// place.
    static void PutAside(const std::string& path, const std::string& file);
    /// Tells the player that something of his lies beside `path`.
    static void TellOfDamage(const std::string& path);
};

/// Whole objects as JSON files.
struct LocalSerializer {
    /// None when the file is missing or can't be read.
    template <class T>
    static Ref<T> Load(const std::string& path) {
        std::string text = PersistenceUtil::LoadTextFile(path);
        Ref<T> target = text.empty() ? Ref<T>{} : make<T>();
        return target && read(path, text, target.get(), rec::typeOf<T>()) ? target : Ref<T>{};
    }
    template <class T>
    static bool Save(const std::string& path, const Ref<T>& target) {
        return target && PersistenceUtil::SaveTextFile(path, rec::toJson(*target));
    }

  private:
    static bool read(const std::string& path, const std::string& text, void* object, const rec::Type& type);
};
