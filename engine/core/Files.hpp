#pragma once
// Files of the player's data folder and the game's own resources.
#include <string>
#include <vector>

struct Files {
    /// False, with the reason in errno, when not all of it can be read.
    static bool read(const std::string& path, std::string& content);
    /// Writes beside the file and renames only once all of it is on the disk: the old content stays or the
    /// new one is complete. Makes no folders.
    static bool write(const std::string& path, const std::string& content);
    /// True as well where the system can't tell: what can't be read isn't missing.
    static bool exists(const std::string& path);
    static bool isFolder(const std::string& path);
    static bool makeFolder(const std::string& path);
    /// Keeps a file for this program until it ends, however that happens. False: another one has it. Where
    /// the system can't tell, nobody is kept out.
    static bool claim(const std::string& path);
    /// Removes a file, or a folder with all that is in it.
    static bool remove(const std::string& path);
    static bool rename(const std::string& from, const std::string& to);
    /// Plain file names in a folder, sorted.
    static std::vector<std::string> list(const std::string& folder);

    /// The folder "resources" with everything authored; found beside the program or above it.
    static const std::string& resources();
    static void setResources(const std::string& folder);
    /// What art and sound programs made when the game was built.
    static const std::string& generated();
    static void setGenerated(const std::string& folder);
    /// Where settings and saves go; set at the start.
    static inline std::string data = ".";
};
