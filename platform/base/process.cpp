#include "platform/base/process.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <csignal>
#include <system_error>
#include <thread>

#include "platform/base/file_attributes.h"
#include "platform/base/path.h"

struct Process::State {
    Event ended{Event::manualReset};
    std::atomic<int> exitCode = -1;

    void watch(pid_t process) {
        int status = 0;
        while (waitpid(process, &status, 0) < 0 && errno == EINTR) {
        }
        if (WIFEXITED(status)) exitCode = WEXITSTATUS(status);
        ended.set();
    }
};

namespace {
// What a child must not inherit: our input, blocked signals, and ignored ones.
class SpawnSettings {
public:
    explicit SpawnSettings(const std::string& folder) {
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
        if (!folder.empty()) posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
        posix_spawnattr_init(&attributes);
        sigset_t none, all;
        sigemptyset(&none);
        sigfillset(&all);
        posix_spawnattr_setsigmask(&attributes, &none);
        posix_spawnattr_setsigdefault(&attributes, &all);
        posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    }
    ~SpawnSettings() {
        posix_spawn_file_actions_destroy(&actions);
        posix_spawnattr_destroy(&attributes);
    }
    SpawnSettings(const SpawnSettings&) = delete;
    SpawnSettings& operator=(const SpawnSettings&) = delete;
    posix_spawn_file_actions_t actions;
    posix_spawnattr_t attributes;
};
} // namespace

Result<Process> Process::start(const std::string& program, const std::vector<std::string>& arguments,
                               const std::string& folder) {
    bool bare = program.find('/') == program.npos;
    std::string file = bare ? path::join(programFolder(), program) : program;
    if (!path::isAbsolute(file)) return systemError("start", program, EINVAL);
    std::vector<char*> list{file.data()};
    for (const std::string& argument : arguments)
        list.push_back(const_cast<char*>(argument.c_str()));
    list.push_back(nullptr);

    SpawnSettings settings(folder);
    pid_t process = 0;
    int failed = posix_spawn(&process, file.c_str(), &settings.actions, &settings.attributes, list.data(), environ);
    if (failed) return systemError("start", program, failed);
    auto state = std::make_shared<State>();
    try {
        // Nobody joins it: it ends with the process that it watches, or with ours.
        std::thread([state, process] { state->watch(process); }).detach();
    } catch (const std::system_error&) {
        state->watch(process);
    }
    return Process(state);
}

Event& Process::ended() const { return state->ended; }
bool Process::wait(int milliseconds) const { return state->ended.wait(milliseconds); }
int Process::exitCode() const { return state->exitCode; }
