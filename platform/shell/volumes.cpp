#include "platform/shell/volumes.h"

#include <sys/statvfs.h>

#include <algorithm>
#include <array>
#include <condition_variable>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <utility>

#include "platform/base/folder_entries.h"
#include "platform/base/path.h"
#include "platform/base/silent_disks.h"
#include "platform/base/text.h"
#include "platform/base/thread.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/volume_notices.h"

namespace {
// The kernel writes a blank in names as "\040".
std::string unescaped(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        auto digit = [&](size_t at) { return at < text.size() && text[at] >= '0' && text[at] <= '7'; };
        if (text[i] == '\\' && digit(i + 1) && digit(i + 2) && digit(i + 3)) {
            result += char((text[i + 1] - '0') * 64 + (text[i + 2] - '0') * 8 + (text[i + 3] - '0'));
            i += 3;
        } else {
            result += text[i];
        }
    }
    return result;
}

std::string_view nextField(std::string_view& line) {
    size_t end = std::min(line.find(' '), line.size());
    std::string_view field = line.substr(0, end);
    line.remove_prefix(std::min(end + 1, line.size()));
    return field;
}

bool isForMedia(std::string_view path) {
    constexpr std::array places = {"/media", "/run/media", "/mnt"};
    return std::ranges::any_of(places, [&](const char* place) { return path::isWithin(path, place); });
}

// Looks for the device among the links in /dev/disk/by-label. Their names are escaped, with a blank as "\x20".
std::string labelOf(const std::string& device) {
    std::error_code failed;
    for (const auto& entry : std::filesystem::directory_iterator("/dev/disk/by-label", failed)) {
        if (!path::sameFile(entry.path().string(), device)) continue;
        std::string name = entry.path().filename().string(), label;
        for (size_t i = 0; i < name.size(); ++i) {
            bool escaped = name.compare(i, 2, "\\x") == 0 && i + 3 < name.size();
            label += escaped ? char(std::strtol(name.substr(i + 2, 2).c_str(), nullptr, 16)) : name[i];
            if (escaped) i += 3;
        }
        return displayText(label);
    }
    return {};
}
bool isOnNetwork(const Mount& mount) {
    constexpr std::array kinds = {"nfs", "nfs4", "cifs", "smb3", "9p"};
    return std::ranges::find(kinds, mount.fileSystem) != kinds.end();
}

// Checks whether mounts answer, with a thread for each mount. If one doesn't answer, only its thread is blocked.
class Questions {
public:
    static Questions& all() {
        static auto* all = new Questions; // never destroyed, because blocked threads may run until the process ends
        return *all;
    }

    std::vector<std::string> unanswered(const std::vector<std::string>& mounts) {
        std::vector<std::string> fresh, awaited; // awaited: includes mounts that another thread is checking
        std::unique_lock guard(lock);
        for (const std::string& mount : mounts) {
            if (!std::exchange(questions[mount].isOpen, true)) fresh.push_back(mount);
            if (!questions[mount].isMissed) awaited.push_back(mount);
        }
        for (const std::string& mount : fresh) {
            Question& question = questions[mount]; // the previous thread, if any, has ended
            question.thread = std::make_unique<Thread>("mount", [this, mount](std::stop_token) { ask(mount); });
            if (!*question.thread) question.isOpen = false; // no thread could be started
        }
        const auto isSilent = [this](const std::string& mount) { return questions[mount].isOpen; };
        answered.wait_for(guard, patience, [&] { return std::ranges::none_of(awaited, isSilent); });
        std::vector<std::string> silent;
        std::ranges::copy_if(mounts, std::back_inserter(silent), isSilent);
        for (const std::string& mount : silent)
            if (!std::exchange(questions[mount].isMissed, true)) ++silentDisks;
        return silent;
    }

private:
    static constexpr std::chrono::seconds patience{1};

    struct Question {
        std::unique_ptr<Thread> thread;
        bool isOpen = false;
        bool isMissed = false; // unanswered() has returned without its answer
        // True if the last answer was late, too, and was reported. Then this one isn't: windows that react by reading
        // the disk again would never stop.
        bool isTold = false;
    };

    void ask(const std::string& mount) {
        struct statvfs room; // unlike file attributes, this isn't cached
        (void)statvfs(mount.c_str(), &room);
        std::unique_lock guard(lock);
        Question& question = questions[mount];
        question.isOpen = false;
        const bool isLate = std::exchange(question.isMissed, false);
        if (isLate) --silentDisks;
        const bool wasTold = std::exchange(question.isTold, isLate);
        answered.notify_all();
        guard.unlock();
        if (isLate && !wasTold) tellOfLateVolume(mount);
    }

    std::mutex lock;
    std::condition_variable answered;
    std::map<std::string, Question> questions;
};
} // namespace

std::vector<Mount> readMounts(std::string_view mountInfo) {
    std::vector<Mount> result;
    while (!mountInfo.empty()) {
        size_t end = std::min(mountInfo.find('\n'), mountInfo.size());
        std::string_view line = mountInfo.substr(0, end);
        mountInfo.remove_prefix(std::min(end + 1, mountInfo.size()));
        // Fields: id, parent, device number, root, mount point, options, any number of tags, "-", file system, device,
        // more options
        for (int skipped = 0; skipped < 4; ++skipped)
            nextField(line);
        Mount mount;
        mount.path = unescaped(nextField(line));
        std::string_view options = nextField(line);
        mount.readOnly = options == "ro" || options.starts_with("ro,");
        while (!line.empty() && nextField(line) != "-") {
        }
        mount.fileSystem = nextField(line);
        mount.device = unescaped(nextField(line));
        if (path::isAbsolute(mount.path)) result.push_back(std::move(mount));
    }
    return result;
}

std::vector<Mount> mounts() { return readMounts(readTextFile("/proc/self/mountinfo").valueOr({})); }

bool isForPeople(const Mount& mount) {
    if (mount.path == "/") return true;
    // With autofs, nothing is mounted before the first access.
    if (isForMedia(mount.path)) return mount.fileSystem != "autofs";
    constexpr std::array system = {"/boot", "/dev", "/efi",  "/etc", "/gnu", "/home", "/nix", "/opt", "/proc",
                                   "/root", "/run", "/snap", "/srv", "/sys", "/tmp",  "/usr", "/var"};
    if (std::ranges::any_of(system, [&](const char* place) { return path::isWithin(mount.path, place); })) return false;
    bool onDisk = mount.device.starts_with("/dev/") && mount.fileSystem != "squashfs";
    return onDisk || isOnNetwork(mount) || mount.fileSystem == "fuse.sshfs";
}

namespace {
// File systems that are served by a program (FUSE). They may be slow, since most of them access another computer.
bool isServedByProgram(const Mount& mount) {
    return mount.fileSystem == "fuse" || mount.fileSystem == "fuseblk" || mount.fileSystem.starts_with("fuse.");
}

enum class LocalDisks { Counted, Skipped }; // those that a program serves, for example with NTFS

std::vector<std::string> farMounts(LocalDisks local = LocalDisks::Counted) {
    std::vector<std::string> far;
    for (const Mount& mount : mounts()) {
        if (mount.path == "/" || (local == LocalDisks::Skipped && mount.fileSystem == "fuseblk")) continue;
        if (isOnNetwork(mount) || isServedByProgram(mount)) far.push_back(mount.path);
    }
    return far;
}
} // namespace

std::vector<std::string> silentMounts() {
    const std::vector<std::string> far = farMounts();
    return far.empty() ? far : Questions::all().unanswered(far);
}

bool isFar(const std::string& path, bool isAlbum) {
    const std::vector<std::string> far = farMounts();
    if (far.empty() || path.empty()) return false;
    bool isFound = leadsBelowAny(path, far);
    if (isFound || !isAlbum) return isFound;
    // Commands select what they add only in albums that are read at once, which local disks are fast enough for.
    const std::vector<std::string> servers = farMounts(LocalDisks::Skipped);
    std::set<std::string> near; // most links lead into a few folders
    (void)forEachEntry(path, [&](const char* name, AskedKind) {
        const auto link = isFound || !isLinkFile(name) ? std::nullopt : readShellLink(path::join(path, name));
        if (link && near.insert(path::parent(link->target)).second)
            isFound = leadsBelowAny(path::parent(link->target), servers);
    });
    return isFound;
}

bool isOutOfReach(const std::string& path) {
    std::vector<std::string> above = farMounts();
    std::erase_if(above, [&](const std::string& mount) { return !path::isWithin(path, mount); });
    return !above.empty() && !Questions::all().unanswered(above).empty();
}

bool lacksDisk(const std::string& path) {
    return isForMedia(path) && std::ranges::none_of(mounts(), [&](const Mount& mount) {
               return isForMedia(mount.path) && path::isWithin(path, mount.path);
           });
}

bool isBelowAny(const std::string& path, const std::vector<std::string>& folders) {
    return std::ranges::any_of(folders, [&](const std::string& folder) { return path::isWithin(path, folder); });
}

static bool leadsBelow(const std::string& path, const std::vector<std::string>& folders, int linksLeft) {
    if (isBelowAny(path, folders)) return true;
    if (path::isRoot(path) || linksLeft == 0) return false;
    if (leadsBelow(path::parent(path), folders, linksLeft)) return true; // then reading the link would access them
    const auto link = readShellLink(path);
    return link && leadsBelow(link->target, folders, linksLeft - 1);
}

bool leadsBelowAny(const std::string& path, const std::vector<std::string>& folders) {
    constexpr int longestChain = 16;
    return leadsBelow(path::normalized(path), folders, longestChain);
}

std::vector<Volume> mountedVolumes() {
    std::vector<Volume> result;
    std::vector<Mount> table = mounts();
    // In some sandboxes, the table doesn't contain the root.
    if (std::ranges::find(table, "/", &Mount::path) == table.end()) table.push_back({.path = "/"});
    const std::vector<std::string> silent = silentMounts();
    for (const Mount& mount : table) {
        if (!isForPeople(mount) || isBelowAny(mount.path, silent) || !folderExists(mount.path)) continue;
        // A later mount hides earlier ones at the same place.
        std::erase_if(result, [&](const Volume& other) { return other.path == mount.path; });
        std::string label = mount.device.starts_with('/') ? labelOf(mount.device) : "";
        if (label.empty()) label = displayText(path::fileName(mount.path));
        result.push_back({mount.path, label, GetDriveType(mount.path), mount.readOnly});
    }
    std::ranges::sort(result, {}, &Volume::path);
    return result;
}
