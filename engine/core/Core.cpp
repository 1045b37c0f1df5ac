// The small services of the core: clock, log, random numbers, files, values that authored files write short.
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <filesystem>

#include "engine/core/Files.hpp"
#include "engine/core/Log.hpp"
#include "engine/core/Random.hpp"
#include "engine/core/Record.hpp"
#include "engine/core/Time.hpp"
#include "engine/core/Vec.hpp"

namespace fs = std::filesystem;

double Time::unixNow() {
    if (fixedDate >= 0) return fixedDate + real;
    auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration<double>(now).count() + dateOffset;
}

void log::write(LogType type, const std::string& text, const std::string& stack) {
    static const char* names[] = {"debug", "info", "error", "exception"};
    if (type >= quietBelow) std::fprintf(stderr, "[%s] %s\n", names[int(type)], text.c_str());
    static bool listening = false;
    if (listening) return;
    struct Guard {
        Guard() { listening = true; }
        ~Guard() { listening = false; }
    } guard;
    if (listener) listener({type, text, stack});
    if (type == LogType::Exception && onException) onException({type, text, stack});
}

void log::exception(std::exception_ptr error, const std::string& where) {
    std::string text = where.empty() ? where : where + ": ";
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& e) {
        text += e.what();
    } catch (...) {
        text += "unknown error";
    }
    write(LogType::Exception, text);
}

void Random::seed(uint64_t seed) { state_ = seed * 2 + 1; }
uint64_t Random::next() {
    // splitmix64
    uint64_t z = (state_ += 0x9E3779B97F4A7C15ull);
    z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9ull;
    z = (z ^ (z >> 27)) * 0x94D049BB133111EBull;
    return z ^ (z >> 31);
}
float Random::range(float from, float to) {
    return from + (to - from) * (float(next() >> 40) / float((1 << 24) - 1));
}
int Random::range(int from, int to) {
    if (to <= from) return from;
    return int(from + int64_t(next() % uint64_t(int64_t(to) - from)));
}

// --- Values

void Vec2::fields(rec::Fields& v) { v("x", x)("y", y); }
std::ostream& operator<<(std::ostream& out, Vec2 v) { return out << str('(', v.x, ", ", v.y, ')'); }
std::ostream& operator<<(std::ostream& out, Vec3 v) {
    return out << str('(', v.x, ", ", v.y, ", ", v.z, ')');
}
std::ostream& operator<<(std::ostream& out, Color c) {
    return out << str('(', c.r, ", ", c.g, ", ", c.b, ", ", c.a, ')');
}
void Vec3::fields(rec::Fields& v) { v("x", x)("y", y)("z", z); }
void Color::fields(rec::Fields& v) { v("r", r)("g", g)("b", b)("a", a); }
void Rect::fields(rec::Fields& v) { v("x", x)("y", y)("w", w)("h", h); }

bool Color::fromText(std::string_view s, Color& color) {
    static const std::pair<std::string_view, Color> named[] = {
        {"white", {1, 1, 1, 1}},      {"black", {0, 0, 0, 1}}, {"red", {1, 0, 0, 1}},
        {"green", {0, 1, 0, 1}},      {"blue", {0, 0, 1, 1}},  {"yellow", {1, 1, 0, 1}},
        {"grey", {.5f, .5f, .5f, 1}}, {"clear", {0, 0, 0, 0}},
    };
    for (const auto& [name, value] : named) {
        if (name != s) continue;
        color = value;
        return true;
    }
    if (s.empty() || s[0] != '#' || (s.size() != 7 && s.size() != 9)) return false;
    float parts[4] = {1, 1, 1, 1};
    for (size_t i = 0; 2 * i + 2 < s.size(); ++i) {
        auto digit = [](char c) {
            if (c >= '0' && c <= '9') return c - '0';
            c = char(c | 0x20);
            return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
        };
        int high = digit(s[2 * i + 1]), low = digit(s[2 * i + 2]);
        if (high < 0 || low < 0) return false;
        parts[i] = float(high * 16 + low) / 255;
    }
    color = {parts[0], parts[1], parts[2], parts[3]};
    return true;
}

// --- Files

bool Files::read(const std::string& path, std::string& content) {
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return false;
    std::string all;
    std::array<char, 1 << 16> part;
    ssize_t n = 0;
    while ((n = ::read(file, part.data(), part.size())) > 0) all.append(part.data(), size_t(n));
    ::close(file);
    if (n < 0) return false;
    content = std::move(all);
    return true;
}

bool Files::write(const std::string& path, const std::string& content) {
    std::string fresh = path + ".new";
    ::unlink(fresh.c_str());  // one left by somebody else can't be written
    int file = ::open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    if (file < 0) return false;
    size_t written = 0;
    bool ok = true;
    while (ok && written < content.size()) {
        ssize_t n = ::write(file, content.data() + written, content.size() - written);
        ok = n > 0;
        if (ok) written += size_t(n);
    }
    ok = ::fsync(file) == 0 && ok;
    ok = ::close(file) == 0 && ok;
    ok = ok && rename(fresh, path);
    if (!ok) ::unlink(fresh.c_str());
    return ok;
}

bool Files::exists(const std::string& path) {
    std::error_code error;
    return fs::status(path, error).type() != fs::file_type::not_found;
}
bool Files::isFolder(const std::string& path) {
    std::error_code error;
    return fs::is_directory(path, error);
}
bool Files::makeFolder(const std::string& path) {
    std::error_code error;
    fs::create_directories(path, error);
    return isFolder(path);
}
bool Files::claim(const std::string& path) {
    int file = ::open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    if (file < 0) file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);  // an administrator has played here
    return file < 0 || ::flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}
bool Files::remove(const std::string& path) {
    std::error_code error;
    return fs::remove_all(path, error) > 0 && !error;
}
bool Files::rename(const std::string& from, const std::string& to) {
    return std::rename(from.c_str(), to.c_str()) == 0;
}
std::vector<std::string> Files::list(const std::string& folder) {
    std::vector<std::string> names;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; entry != end; entry.increment(error))
        if (entry->is_regular_file(error)) names.push_back(entry->path().filename().string());
    std::sort(names.begin(), names.end());
    return names;
}

/// Looks for a folder beside the program, then in each folder above it.
static std::string findAbove(const std::string& name) {
    std::error_code error;
    fs::path at = fs::read_symlink("/proc/self/exe", error).parent_path();
    for (int i = 0; i < 5 && !at.empty(); ++i, at = at.parent_path())
        if (fs::is_directory(at / name, error)) return (at / name).string();
    return name;
}
static std::string resourcesFolder, generatedFolder;
const std::string& Files::resources() {
    if (resourcesFolder.empty()) resourcesFolder = findAbove("resources");
    return resourcesFolder;
}
void Files::setResources(const std::string& folder) { resourcesFolder = folder; }
const std::string& Files::generated() {
    if (generatedFolder.empty()) generatedFolder = findAbove("generated");
    return generatedFolder;
}
void Files::setGenerated(const std::string& folder) { generatedFolder = folder; }
