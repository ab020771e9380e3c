#include "platform/base/test_root.h"

#include <fcntl.h>
#include <grp.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <vector>

#include "platform/base/file.h"
#include "platform/base/file_attributes.h"
#include "platform/base/path.h"
#include "platform/base/places.h"

namespace {
constexpr char memoryDisk[] = "test-root"; // the name of our disks in the mount table
constexpr char isInside[] = "SUITE_TEST_ROOT";
constexpr uid_t nobody = 65534;

// Set up in the child process, which never returns from it. The parent reads the error message.
class Root {
public:
    explicit Root(int complaints)
        : complaints(complaints) {}

    void enter() noexcept { // the child must never continue as a second test program
        const bool isRoot = geteuid() == 0;
        const uid_t user = isRoot ? nobody : geteuid();
        const gid_t group = isRoot ? nobody : getegid();
        umask(022);
        need(unshare(CLONE_NEWNS | CLONE_NEWNET | CLONE_NEWIPC | (isRoot ? 0 : CLONE_NEWUSER)) == 0, "unshare");
        if (!isRoot) {
            std::ofstream("/proc/self/setgroups") << "deny";
            std::ofstream("/proc/self/uid_map") << user << " " << user << " 1";
            std::ofstream("/proc/self/gid_map") << group << " " << group << " 1";
        }
        takeSystem();

        // The new root is mounted over /proc, which is a mount point even where the current root is none. Only mount
        // points can be made private, so that other processes don't see what is mounted there.
        need(mount(nullptr, top, nullptr, MS_PRIVATE, nullptr) == 0, "keep mounts private");
        mountMemory(top);
        for (const Tree& tree : trees)
            place(tree);
        for (const auto& [from, to] : links)
            need(symlink(to.c_str(), (top + from).c_str()) == 0, from);
        makeFolders(testRootCard);
        mountMemory(top + std::string(testRootCard));
        makeFolders(testRootTwin);
        const std::vector<std::string> own{testRootHome, testRootCard, "/tmp", path::parent(testRootTwin)};
        for (const std::string& folder : own) {
            const std::string path = makeFolders(folder);
            need(chown(path.c_str(), user, group) == 0 && chmod(path.c_str(), 0755) == 0, folder);
        }
        const std::string home = top + std::string(testRootHome), twin = top + std::string(testRootTwin);
        need(mount(home.c_str(), twin.c_str(), nullptr, MS_BIND, nullptr) == 0, "mount the home folder twice");
        for (const std::string& folder : {std::string(), path::parent(testRootHome), path::parent(testRootCard)})
            need(chmod((top + folder).c_str(), 0555) == 0, "protect " + folder); // if the user owns the folder

        need(chroot(top) == 0 && chdir(project.c_str()) == 0, "chroot");
        if (isRoot) need(setgroups(0, nullptr) == 0 && setgid(group) == 0 && setuid(user) == 0, "setuid");
        need(prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 && prctl(PR_SET_PDEATHSIG, SIGKILL) == 0, "prctl");
        need(close_range(STDERR_FILENO + 1, ~0u, CLOSE_RANGE_CLOEXEC) == 0, "close files");
    }

    void need(bool done, const std::string& what) const {
        if (done) return;
        const std::string text = "no root of its own: " + what + ": " + std::strerror(errno);
        _exit(write(complaints, text.data(), text.size()) > 0 ? 1 : 2);
    }

private:
    struct Tree {
        int copy; // a detached copy of the mounts
        std::string path;
        bool isFolder;
    };

    // To be called before the new root is mounted, which hides the old one.
    void takeSystem() {
        for (const auto& entry : std::filesystem::directory_iterator("/")) {
            const std::string name = entry.path().filename();
            const bool isSystem = name == "usr" || name == "etc" || name == "bin" || name == "sbin";
            if (!isSystem && !name.starts_with("lib")) continue;
            if (entry.is_symlink())
                links.emplace_back(entry.path(), std::filesystem::read_symlink(entry.path()));
            else
                take(entry.path(), MOUNT_ATTR_RDONLY | MOUNT_ATTR_NOSUID);
        }
        const std::string fontList = "/var/cache/fontconfig"; // so that not every program builds its own
        if (folderExists(fontList)) take(fontList, MOUNT_ATTR_RDONLY | MOUNT_ATTR_NOSUID);
        take("/proc", 0);
        for (const char* device : {"/dev/null", "/dev/zero", "/dev/urandom"})
            take(device, 0);
        links.emplace_back("/dev/fd", "/proc/self/fd");
        links.emplace_back("/dev/stdin", "/proc/self/fd/0");
        links.emplace_back("/dev/stdout", "/proc/self/fd/1");
        take(project, MOUNT_ATTR_RDONLY | MOUNT_ATTR_NOSUID);
        if (!path::isWithin(suite, project)) take(suite, MOUNT_ATTR_RDONLY | MOUNT_ATTR_NOSUID);
    }
    void take(const std::string& path, uint64_t attributes) {
        const int copy = open_tree(AT_FDCWD, path.c_str(), OPEN_TREE_CLONE | OPEN_TREE_CLOEXEC | AT_RECURSIVE);
        need(copy >= 0, path);
        mount_attr changed{.attr_set = attributes, .propagation = MS_PRIVATE};
        need(mount_setattr(copy, "", AT_EMPTY_PATH | AT_RECURSIVE, &changed, sizeof changed) == 0, "protect " + path);
        trees.push_back({copy, path, std::filesystem::is_directory(path)});
    }

    void place(const Tree& tree) const {
        makeFolders(tree.isFolder ? tree.path : path::parent(tree.path));
        const std::string path = top + tree.path;
        if (!tree.isFolder) close(open(path.c_str(), O_CREAT | O_WRONLY | O_CLOEXEC, 0666));
        need(move_mount(tree.copy, "", AT_FDCWD, path.c_str(), MOVE_MOUNT_F_EMPTY_PATH) == 0, "place " + tree.path);
    }
    std::string makeFolders(const std::string& path) const {
        std::filesystem::create_directories(top + path);
        return top + path;
    }
    void mountMemory(const std::string& path) const {
        need(mount(memoryDisk, path.c_str(), "tmpfs", MS_NOSUID | MS_NODEV, "mode=755,size=512m") == 0, "tmpfs");
    }

    static constexpr char top[] = "/proc";
    const std::string project = std::filesystem::current_path(); // tests run in the project's folder
    const std::string suite = suiteFolder();                     // found before the mounts change
    const int complaints;
    std::vector<Tree> trees;
    std::vector<std::pair<std::string, std::string>> links;
};

// The new environment: without variables that name folders and services of the user, but with the sanitizers' options.
std::vector<std::string> environmentInside() {
    std::vector<std::string> settings{std::string("HOME=") + testRootHome,
                                      "PATH=/usr/local/bin:/usr/bin:/bin",
                                      "SUITE_TEST=1",
                                      std::string(isInside) + "=1",
                                      "GSETTINGS_BACKEND=memory",
                                      "XDG_RUNTIME_DIR=/tmp"}; // without it, GLib makes a folder in the home
    for (char** each = environ; *each; ++each)
        if (std::strstr(*each, "SAN_OPTIONS=")) settings.emplace_back(*each);
    return settings;
}
} // namespace

bool standsInTestRoot() {
    bool isOurs = false;
    std::istringstream table(readTextFile("/proc/self/mountinfo").valueOr({}));
    for (std::string line; std::getline(table, line);) {
        std::istringstream fields(line);
        std::string skipped, place, options, field, kind, disk;
        fields >> skipped >> skipped >> skipped >> skipped >> place >> options;
        while (fields >> field && field != "-") {
        }
        fields >> kind >> disk;
        const bool isMemory = kind == "tmpfs" && disk == memoryDisk;
        const bool isHarmless =
            options.starts_with("ro") || path::isWithin(place, "/proc") || place.starts_with("/dev/");
        if (!isMemory && !isHarmless) return false;
        isOurs |= isMemory && place == "/";
    }
    return isOurs && geteuid() != 0;
}

Result<int> runInTestRoot(const std::string& argument) {
    // If the process was started for the test root but isn't in it, don't try again: the result would look like a
    // system that doesn't allow it.
    if (std::getenv(isInside)) return 1;
    const std::string program = programPath();
    std::vector<std::string> settings = environmentInside();
    std::vector<char*> environment;
    for (std::string& setting : settings)
        environment.push_back(setting.data());
    environment.push_back(nullptr);

    int complaints[2];
    if (pipe2(complaints, O_CLOEXEC) != 0) return systemError("start", program, errno);
    const pid_t child = fork();
    if (child == 0) {
        Root root(complaints[1]);
        root.enter();
        const char* const words[] = {program.c_str(), argument.c_str(), nullptr};
        execve(program.c_str(), const_cast<char**>(words), environment.data());
        root.need(false, program);
    }
    close(complaints[1]);
    std::string complaint(1000, 0);
    const ssize_t length = child > 0 ? read(complaints[0], complaint.data(), complaint.size()) : 0;
    close(complaints[0]);
    int status = 0;
    if (child < 0 || waitpid(child, &status, 0) < 0) return systemError("start", program, errno);
    if (length > 0) return Error{EPERM, complaint.substr(0, size_t(length))};
    return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
}
