#include "platform/base/partial_files.h"

#include <dirent.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <charconv>
#include <chrono>
#include <climits>
#include <functional>
#include <mutex>
#include <random>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace {
constexpr std::string_view ending = ".partial";

// Stands for this computer in the names of temporary files. The host name tells copies of one installation apart, and
// the process namespace tells containers apart, which can't see each other's processes. The machine's id is
// confidential, and 32 bits of a hash are too few to find it out. If there is no id, that of this start of the system
// takes its place.
const std::string& thisComputer() {
    static const std::string made = [] {
        std::string known = readTextFile("/etc/machine-id").valueOr("");
        constexpr size_t digits = 32; // a system that has never been started has a shorter text there
        if (known.size() < digits) known = readTextFile("/proc/sys/kernel/random/boot_id").valueOr("");
        char host[HOST_NAME_MAX + 1] = {}, processes[64] = {};
        (void)gethostname(host, sizeof host - 1);
        (void)!readlink("/proc/self/ns/pid", processes, sizeof processes - 1);
        known.append(host).append(processes);
        return std::to_string(uint32_t(std::hash<std::string>()(known)));
    }();
    return made;
}

// The process number in the name of a temporary file of this computer; 0 for all other names. Older versions didn't
// name the computer, so their files stay, too.
pid_t writerOf(std::string_view name) {
    if (!name.starts_with('.') || !name.ends_with(ending)) return 0;
    name.remove_suffix(ending.size());
    name.remove_prefix(name.rfind('.') + 1);
    const std::string computer = thisComputer() + "-";
    if (!name.starts_with(computer)) return 0;
    name.remove_prefix(computer.size());
    pid_t writer = 0;
    uint32_t number = 0;
    const char* const end = name.data() + name.size();
    const auto dash = std::from_chars(name.data(), end, writer);
    if (dash.ec != std::errc() || dash.ptr == end || *dash.ptr != '-') return 0;
    const auto rest = std::from_chars(dash.ptr + 1, end, number);
    return rest.ec == std::errc() && rest.ptr == end && writer > 0 ? writer : 0;
}

// The lock protects writers on another computer if both have the same number. Not all servers pass it on.
bool isLeft(int folder, const char* name, pid_t writer) {
    if (kill(writer, 0) == 0 || errno != ESRCH) return false;
    constexpr int flags = O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC;
    int descriptor = openat(folder, name, O_RDWR | flags);
    if (descriptor < 0) descriptor = openat(folder, name, O_RDONLY | flags);
    if (descriptor < 0) return false;
    struct stat status;
    const bool isFree =
        fstat(descriptor, &status) == 0 && S_ISREG(status.st_mode) && flock(descriptor, LOCK_EX | LOCK_NB) == 0;
    close(descriptor);
    return isFree;
}

// So that copying thousands of files into a folder doesn't list the folder for each of them.
bool hasJustLooked(const std::string& folder) {
    using namespace std::chrono;
    static std::mutex lock;
    static std::string last;
    static steady_clock::time_point when;
    const std::lock_guard guard(lock);
    const auto now = steady_clock::now();
    if (folder == last && now - when < seconds(2)) return true;
    last = folder;
    when = now;
    return false;
}
} // namespace

std::string partialName(const std::string& file) {
    static thread_local std::mt19937 random{std::random_device()()};
    const std::string name(cutText(path::fileName(file), 100)); // encrypted folders may only take 143 bytes in all
    const std::string writer = thisComputer() + "-" + std::to_string(getpid()) + "-" + std::to_string(random());
    return path::join(path::parent(file), "." + name + "." + writer + std::string(ending));
}

void lockPartial(int descriptor) { (void)flock(descriptor, LOCK_EX | LOCK_NB); }

void removeLeftPartials(const std::string& folder) {
    if (hasJustLooked(folder)) return;
    DIR* const opened = opendir(folder.empty() ? "." : folder.c_str());
    if (!opened) return;
    while (const dirent* entry = readdir(opened)) {
        const pid_t writer = writerOf(entry->d_name);
        if (writer && isLeft(dirfd(opened), entry->d_name, writer)) unlinkat(dirfd(opened), entry->d_name, 0);
    }
    closedir(opened);
}
