/*
 * Finds the folders of the suite and the user from environment variables, the user database and
 * the place of the loaded library. Settings, cache and user data first ask separateFolder(), so
 * that tests don't use the user's own folders. The suite's folder, the kind of run and the test
 * folder are determined once and kept, while the other variables are read at each call.
 */
#include "platform/base/places.h"

#include <dlfcn.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <climits>
#include <cstdlib>
#include <filesystem>

#include "platform/base/file.h"
#include "platform/base/path.h"

namespace {
std::string environment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

// Exists as long as the test process, so no test finds what an earlier one has stored.
class TestFolder {
public:
    TestFolder() {
        std::string pattern = tempPath() + "suite-test-XXXXXX";
        // mkdtemp() writes the chosen name over the X's in the pattern.
        if (mkdtemp(pattern.data())) folder = pattern;
        owner = getpid();
    }
    ~TestFolder() {
        std::error_code ignored;
        // A child made by fork() has a copy of this object and may run its destructor, too. Only
        // the process that created the folder may delete it.
        if (!folder.empty() && getpid() == owner) std::filesystem::remove_all(folder, ignored);
    }
    std::string folder;

private:
    pid_t owner;
};

// The folder that replaces the user's own ones in tests; "" in normal use.
std::string separateFolder() {
    // SUITE_DATA counts in normal runs as well and prevents the temporary folder from being
    // created.
    std::string folder = environment("SUITE_DATA");
    if (!folder.empty() || !isTestRun()) return folder;
    static TestFolder test;
    return test.folder;
}

std::string sharedFolder(const char* variable, const char* inHome) {
    std::string folder = environment(variable);
    // An unset, empty or relative variable is ignored. With the home "/home/a" and ".config" the
    // result is then "/home/a/.config".
    return path::isAbsolute(folder) ? folder : path::join(homeFolder(), inHome);
}

std::string userFolder(const char* variable, const char* inHome, const char* inData) {
    std::string folder = separateFolder();
    // Settings and cache share one separate folder, so there each needs its own name inside it.
    folder = folder.empty() ? path::join(sharedFolder(variable, inHome), "kavex") : path::join(folder, inData);
    (void)createFolders(folder); // a failure is reported when a file is opened there
    return folder;
}
} // namespace

std::string programPath() {
    char buffer[PATH_MAX];
    ssize_t length = readlink("/proc/self/exe", buffer, sizeof buffer);
    // readlink() adds no final zero, so the length must be passed on; on failure the path is
    // empty.
    return std::string(buffer, length > 0 ? size_t(length) : 0);
}

std::string suiteFolder() {
    static const std::string folder = [] {
        Dl_info info = {};
        std::string own = dladdr(reinterpret_cast<void*>(&suiteFolder), &info) && info.dli_fname ? info.dli_fname : "";
        // Programs are registered under the name that they were started with, which may be relative or have no folder.
        char* real = path::isAbsolute(own) ? realpath(own.c_str(), nullptr) : nullptr;
        std::string file = real ? real : programPath();
        std::free(real);
        // Drops the file and its folder: "/opt/x/lib/libA.so" gives "/opt/x", and so does
        // "/opt/x/bin/a" when the program's path is used instead.
        return path::parent(path::parent(file));
    }();
    return folder;
}

std::string libraryFolder() { return path::join(suiteFolder(), "lib"); }
std::string programFolder() { return path::join(suiteFolder(), "bin"); }

std::string tempPath() {
    std::string folder = environment("TMPDIR");
    return path::withSeparator(path::isAbsolute(folder) ? folder : "/tmp");
}

std::string homeFolder() {
    std::string home = environment("HOME");
    // A relative HOME is ignored and the user database is asked instead.
    if (path::isAbsolute(home)) return path::normalized(home);
    const passwd* user = getpwuid(getuid());
    return user && user->pw_dir ? user->pw_dir : "/tmp";
}

std::string typedPath(std::string_view text, std::string_view folder) {
    // Only "~" alone or before a slash means the home folder; "~x" is an ordinary name. "~/b"
    // gives the home folder followed by "/b".
    const bool isAtHome = text == "~" || text.starts_with("~/");
    return path::normalized(isAtHome ? homeFolder().append(text.substr(1)) : path::join(folder, text));
}

std::string userDataFolder() {
    std::string folder = separateFolder();
    return folder.empty() ? sharedFolder("XDG_DATA_HOME", ".local/share") : path::join(folder, "data");
}

std::string configFolder() { return userFolder("XDG_CONFIG_HOME", ".config", "config"); }
std::string cacheFolder() { return userFolder("XDG_CACHE_HOME", ".cache", "cache"); }

bool isTestRun() {
    static const bool test = [] {
        // The folder of the executable decides: ".../tests/path_tests" gives "tests".
        std::string kind = path::fileName(path::parent(programPath()));
        return !environment("SUITE_TEST").empty() || kind == "tests" || kind == "fuzz" || kind == "bench";
    }();
    return test;
}
