/*
 * Reads and writes the game's files and keeps a save in two generations, so that the older one can
 * step in for a newer one that is damaged. SaveGeneration writes the new text with a checksum
 * under a name of its own and then moves both generations on by renaming. LoadGeneration checks
 * the sum, has the caller read the text and turns to the previous generation if either fails. What
 * can't be used is kept under a name with .damaged. When a save fails, onLoss decides whether to
 * try again.
 */
#include "game/base/PersistenceUtil.hpp"

#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <set>

#include "engine/core/Files.hpp"
#include "engine/core/Log.hpp"

// Reads errno, so it has to come straight after the call that failed.
static std::string systemMessage(const std::string& path) { return path + ": " + std::strerror(errno); }

/// True: it's worth another attempt.
static bool tellOfLoss(const std::string& path) {
    // Taken before logging, which may change errno.
    const bool isForbidden = errno == EACCES || errno == EPERM || errno == EROFS;
    log::error(systemMessage(path));
    const std::string folder = path.substr(0, path.rfind('/'));
    // Without a handler there is no further attempt.
    return PersistenceUtil::onLoss &&
           PersistenceUtil::onLoss(isForbidden ? "save.forbidden" : "save.failed", folder);
}

std::string URL::localRoot() { return Files::data + "/" + phase; }
// Outside localRoot, so the phases share it.
std::string URL::localSetting() { return Files::data + "/setting"; }
std::string URL::localSignIn() { return Files::data + "/sign-in"; }

std::string URL::encode(const std::string& text) {
    static const char hex[] = "0123456789ABCDEF";
    std::string out;
    // Unsigned, so that bytes above 127 give valid indices into hex: é in UTF-8 becomes %C3%A9.
    for (unsigned char c : text) {
        if (std::isalnum(c) || std::strchr("-._~", c)) {
            out += char(c);
        } else {
            out += {'%', hex[c >> 4], hex[c & 15]};
        }
    }
    return out;
}

bool PersistenceUtil::SaveTextFile(const std::string& path, const std::string& text) {
    while (!Files::write(path, text))
        if (!tellOfLoss(path)) return false;
    // Even a save that worked reports a locked folder; the answer is not used here.
    if (onLoss && !lockedFolder.empty()) onLoss("save.forbidden", lockedFolder);
    log::debug("File save complete: " + path);
    return true;
}

/// Some editors put it in front of a text.
static std::string withoutMark(std::string text) {
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    return text;
}

std::string PersistenceUtil::LoadTextFile(const std::string& path) {
    // A missing file and an empty one give the same empty text.
    std::string text = withoutMark(ReadBinaryFile(path).value_or(""));
    if (!text.empty()) log::debug("File load complete : " + path);
    return text;
}

std::optional<std::string> PersistenceUtil::ReadBinaryResource(const std::string& path) {
    std::string content;
    // The exact name comes first, then the endings in this order; the first file that can be read
    // wins.
    for (const char* ending : {"", ".tsv", ".yaml", ".txt", ".json"})
        if (Files::read(Files::resources() + "/" + path + ending, content)) return content;
    log::debug("Can not load binary building : " + path);
    return {};
}

std::string PersistenceUtil::LoadTextResource(const std::string& path) {
    if (auto text = ReadBinaryResource(path)) return *text;
    log::debug("Can not load text : " + path);
    return {};
}

std::optional<std::string> PersistenceUtil::ReadBinaryFile(const std::string& path) {
    std::string content;
    if (Files::read(path, content)) return content;
    log::info(systemMessage(path));
    return {};
}

bool PersistenceUtil::WriteBinaryFile(const std::string& path, const std::string& data) {
    if (Files::write(path, data)) return true;
    log::error(systemMessage(path));
    return false;
}

bool PersistenceUtil::DeleteFile(const std::string& path) {
    // A file that isn't there counts as deleted.
    if (!Files::exists(path) || Files::remove(path)) return true;
    log::error(systemMessage(path));
    return false;
}

void PersistenceUtil::CreateFolder(const std::string& path) {
    if (!Files::makeFolder(path)) throw std::runtime_error(systemMessage(path));
}

void PersistenceUtil::DeleteFolder(const std::string& path) {
    if (Files::exists(path) && !Files::remove(path)) throw std::runtime_error(systemMessage(path));
}

void PersistenceUtil::MoveFile(const std::string& from, const std::string& to) {
    // An existing target is not replaced; nothing moves and the log tells of it.
    if (Files::exists(to) || !Files::rename(from, to)) log::error(systemMessage(from));
}

// --- Generations

/// One wrong digit can leave a text whole and lose a village. Versions that know no sums pass over this
/// value.
static constexpr std::string_view sumMark = ",\"sum\":";

static std::string sumOf(std::string_view text) {  // FNV-1a
    uint32_t sum = 2166136261;
    // The cast gives bytes above 127 the same sum whether char is signed or not; the product wraps
    // at 32 bits.
    for (const char letter : text) sum = (sum ^ uint8_t(letter)) * 16777619;
    return str(sumMark, sum, '}');
}
static std::string withSum(std::string text) {
    // The sum goes inside the object and covers what stands before it: {"a":1} becomes
    // {"a":1,"sum":N}.
    if (text.ends_with('}')) text.pop_back();
    return text + sumOf(text);
}
/// Right as well where there is none.
static bool hasRightSum(std::string_view text) {
    // The last mark counts, since the sum is written at the end. Comparing the whole ending also
    // rejects anything that follows the sum.
    const size_t end = text.rfind(sumMark);
    return end == text.npos || text.substr(end) == sumOf(text.substr(0, end));
}

bool PersistenceUtil::SaveGeneration(const std::string& path, const std::string& previous,
                                     const std::string& text) {
    std::string fresh = path + ".fresh", old = path + ".old";
    // Up to here path and previous are untouched, so a full disk costs just the new text.
    if (!SaveTextFile(fresh, withSum(text))) return false;
    // The old text gets a second name before the new one takes its place, so neither is ever missing.
    ::unlink(old.c_str());
    std::string content;
    // On the first save there is no old text: link and read both fail, and kept is false. The
    // unlink before clears a leftover, as link refuses a name that exists.
    bool kept = !previous.empty() && (::link(path.c_str(), old.c_str()) == 0 ||
                                      // Some file systems know no second names.
                                      (Files::read(path, content) && Files::write(old, content)));
    // Until this succeeds path holds the old text. Giving up removes both helper files and leaves
    // the two generations as they were.
    while (!Files::rename(fresh, path)) {
        if (tellOfLoss(path)) continue;
        ::unlink(fresh.c_str());
        ::unlink(old.c_str());
        return false;
    }
    // Previous is replaced last, once the new text is in place. A failure here is logged, but the
    // save still counts as done.
    if (kept && !Files::rename(old, previous)) log::error(systemMessage(previous));
    return true;
}

/// Empty when there is none. Throws when it can't be read.
static std::string loadGeneration(const std::string& path) {
    std::string text;
    if (!Files::read(path, text)) {
        // Put together before Files::exists can change errno.
        const std::string reason = systemMessage(path);
        if (Files::exists(path) && !Files::isFolder(path)) throw std::runtime_error(reason);
    }
    return withoutMark(std::move(text));
}

/// All that was put aside. One that is played again leaves a gap in their numbers.
static std::vector<std::string> allAside(const std::string& path) {
    // Keeps the slash: saves/a gives saves/, and a bare name gives an empty folder.
    const std::string folder = path.substr(0, path.rfind('/') + 1);
    std::vector<std::string> files;
    for (const std::string& name : Files::list(folder))
        if ((folder + name).starts_with(path + ".damaged")) files.push_back(folder + name);
    return files;
}

static std::string freeNameAside(const std::string& path) {
    const std::vector<std::string> taken = allAside(path);
    std::string name = path + ".damaged";
    // Takes the first free name: with .damaged and .damaged3 there, it is .damaged2.
    for (int number = 2; std::ranges::find(taken, name) != taken.end(); ++number)
        name = str(path, ".damaged", number);
    return name;
}

/// What can't be read may be there again at the next attempt, as on a network. If it isn't, it gives way to
/// the generation before.
static std::string loadNewest(const std::string& path, const std::string& previous) {
    // Lives as long as the program, so that a second load can tell that the first one failed too.
    static std::set<std::string> failed;  // at the last attempt
    try {
        std::string text = loadGeneration(path);
        failed.erase(path);
        return text;
    } catch (const std::exception&) {
        // The first failure is passed on to the caller. So is a repeated one if the previous
        // generation has nothing to offer.
        if (failed.insert(path).second || loadGeneration(previous).empty()) throw;
        const std::string aside = freeNameAside(path);
        if (!Files::rename(path, aside)) throw;
        log::error(path + " can't be read and is kept as " + aside);
        // LoadGeneration hands this empty text to use and goes on to the previous generation if
        // that calls it torn.
        return "";
    }
}

void PersistenceUtil::LoadGeneration(const std::string& path, const std::string& previous,
                                     const std::function<rec::Damage(const std::string& text)>& use) {
    const std::string newest = loadNewest(path, previous);
    // use can run up to three times with different texts, and the last call decides what the
    // caller ends up with. It therefore has to start afresh at each call.
    const rec::Damage damage = use(newest);
    const bool isAsWritten = hasRightSum(newest);
    if (!isAsWritten || !damage.faults.empty()) PutAside(path, path);
    // Single faults don't bring the older generation back; a wrong sum or a torn text does.
    if (isAsWritten && !damage.isTorn) return;

    const std::string before = loadGeneration(previous);
    const bool isTornToo = use(before).isTorn;
    if (!isTornToo && hasRightSum(before)) {
        // The good older text replaces the bad one, so the next load finds it at once. If the
        // newest was empty, path is left alone.
        if (!newest.empty()) SaveTextFile(path, before);
        return;
    }
    PutAside(path, previous);
    // Neither generation is sound here. A newest that was readable despite its wrong sum is used
    // again; if both are torn the longer one wins, so 900 bytes beat 400.
    if (!damage.isTorn || (isTornToo && newest.size() > before.size())) use(newest);
}

void PersistenceUtil::PutAside(const std::string& path, const std::string& file) {
    std::string text, known;
    const bool isRead = Files::read(file, text);
    // An empty or absent file is not worth keeping, but one that exists and can't be read is.
    if (isRead ? text.empty() : !Files::exists(file)) return;
    // Loading the same damaged file again must not add another copy.
    for (const std::string& other : allAside(path))
        if (isRead && Files::read(other, known) && known == text) return;
    const std::string aside = freeNameAside(path);
    log::error(path + " can't be used and is kept as " + aside);
    // A second name needs no room on a full disk, but some file systems know none.
    if (::link(file.c_str(), aside.c_str()) != 0 && isRead) SaveTextFile(aside, text);
}

void PersistenceUtil::DeleteGenerations(const std::string& path, const std::string& previous) {
    // A file that can't be deleted is logged and doesn't stop the others. Damaged texts of both
    // generations carry the name of path, so one search finds them.
    for (const std::string& file : {path, previous}) DeleteFile(file);
    for (const std::string& file : allAside(path)) DeleteFile(file);
}

bool LocalSerializer::read(const std::string& path, const std::string& text, void* object,
                           const rec::Type& type) {
    // Fills in what can be read. Faults are logged, yet the result stays true unless the text is
    // torn.
    const rec::Damage damage = rec::salvageJson(text, object, type);
    for (const std::string& fault : damage.faults) log::error(path + ": " + fault);
    return !damage.isTorn;
}
