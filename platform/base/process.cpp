#include "platform/base/process.h"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <string_view>
#include <system_error>
#include <thread>
#include <utility>

#include "platform/base/file.h"
#include "platform/base/file_attributes.h"
#include "platform/base/path.h"

struct Process::State {
    explicit State(pid_t process)
        : process(process) {}

    Event ended{Event::manualReset};
    std::atomic<int> exitCode = -1;

    void watch() {
        siginfo_t death{};
        while (waitid(P_PID, id_t(process), &death, WEXITED | WNOWAIT) < 0 && errno == EINTR) {
        }
        {
            const std::lock_guard guard(lock); // from here on the number may belong to another program
            int status = 0;
            if (waitpid(process, &status, 0) > 0 && WIFEXITED(status)) exitCode = WEXITSTATUS(status);
            process = 0;
        }
        ended.set();
    }
    void kill() {
        const std::lock_guard guard(lock);
        if (process) ::kill(process, SIGKILL);
    }

private:
    std::mutex lock;
    pid_t process;
};

namespace {
constexpr int lookEvery = 50; // milliseconds, for the wish to end

class Descriptor {
public:
    explicit Descriptor(int number = -1)
        : number(number) {}
    Descriptor(Descriptor&& other) noexcept
        : number(std::exchange(other.number, -1)) {}
    Descriptor& operator=(Descriptor&& other) noexcept {
        std::swap(number, other.number);
        return *this;
    }
    ~Descriptor() { close(); }
    void close() {
        if (number >= 0) ::close(std::exchange(number, -1));
    }
    int number;
};

struct Pipe {
    Descriptor out, in; // bytes go in and come out
    bool open() {
        int ends[2];
        if (pipe2(ends, O_CLOEXEC) != 0) return false;
        out = Descriptor(ends[0]);
        in = Descriptor(ends[1]);
        return true;
    }
};

// What a child must not inherit: our input, blocked signals, and ignored ones.
class SpawnSettings {
public:
    explicit SpawnSettings(const std::string& folder) {
        posix_spawn_file_actions_init(&actions);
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
    void openNothing(int number, int mode) { posix_spawn_file_actions_addopen(&actions, number, "/dev/null", mode, 0); }
    void connect(int number, const Descriptor& end) { posix_spawn_file_actions_adddup2(&actions, end.number, number); }
    posix_spawn_file_actions_t actions;
    posix_spawnattr_t attributes;
};

std::vector<char*> pointers(const std::vector<std::string>& texts) {
    std::vector<char*> list;
    for (const std::string& text : texts)
        list.push_back(const_cast<char*>(text.c_str()));
    list.push_back(nullptr);
    return list;
}

std::vector<std::string> withOurs(std::vector<std::string> environment) {
    const size_t own = environment.size();
    for (char** each = environ; *each; ++each) {
        const std::string_view name(*each, strcspn(*each, "=") + 1);
        bool replaced = false;
        for (size_t i = 0; i < own; ++i)
            replaced |= environment[i].starts_with(name);
        if (!replaced) environment.emplace_back(*each);
    }
    return environment;
}

void limit(pid_t process, __rlimit_resource what, uint64_t most) {
    const rlimit both{most, most};
    if (most) prlimit(process, what, &both, nullptr);
}
} // namespace

struct Process::Pipes {
    Pipe input, output;
    // The far end of its input stays open here too: a program that stops reading then raises no signal in ours.
    Result<void> open() {
        if (!input.open() || !output.open()) return Error{errno, std::strerror(errno)};
        fcntl(input.in.number, F_SETFL, O_NONBLOCK);
        fcntl(output.out.number, F_SETFL, O_NONBLOCK);
        for (const int pipe : {input.in.number, output.out.number})
            fcntl(pipe, F_SETPIPE_SZ, 1 << 20); // so that both sides work at once
        return {};
    }

    void give(const Talk& talk) {
        if (waiting.empty()) waiting = talk.input ? talk.input() : std::span<const uint8_t>();
        if (waiting.empty()) {
            input.in.close();
            return;
        }
        const ssize_t given = write(input.in.number, waiting.data(), waiting.size());
        if (given <= 0) return;
        waiting = waiting.subspan(size_t(given));
        moved += size_t(given);
    }

    enum Taken { some, nothingYet, allOfIt, enough };
    Taken take(const Talk& talk) {
        const ssize_t count = read(output.out.number, buffer.data(), buffer.size());
        if (count < 0) return errno == EAGAIN || errno == EINTR ? nothingYet : allOfIt;
        if (count == 0) return allOfIt;
        moved += size_t(count);
        return !talk.output || talk.output({buffer.data(), size_t(count)}) ? some : enough;
    }

    size_t moved = 0; // bytes, both ways

private:
    std::span<const uint8_t> waiting;
    std::array<uint8_t, 1 << 16> buffer;
};

std::string findProgram(const std::string& name) {
    const char* search = std::getenv("PATH");
    std::string_view folders = search ? search : "/usr/bin";
    while (!folders.empty()) {
        const std::string_view folder = folders.substr(0, folders.find(':'));
        folders.remove_prefix(std::min(folders.size(), folder.size() + 1));
        std::string program = path::join(folder, name);
        if (path::isAbsolute(folder) && fileExists(program) && access(program.c_str(), X_OK) == 0) return program;
    }
    return {};
}

Result<Process> Process::start(const std::string& program, const std::vector<std::string>& arguments,
                               const ProcessSettings& settings) {
    const bool bare = program.find('/') == program.npos;
    const std::string file = bare ? path::join(programFolder(), program) : program;
    if (!path::isAbsolute(file)) return systemError("start", program, EINVAL);
    std::vector<std::string> words{file};
    words.insert(words.end(), arguments.begin(), arguments.end());
    const std::vector<std::string> environment = withOurs(settings.environment);

    SpawnSettings spawn(settings.folder);
    std::shared_ptr<Pipes> pipes;
    if (settings.talks) {
        pipes = std::make_shared<Pipes>();
        if (const auto opened = pipes->open(); !opened) return opened.error();
        spawn.connect(STDIN_FILENO, pipes->input.out);
        spawn.connect(STDOUT_FILENO, pipes->output.in);
        spawn.openNothing(STDERR_FILENO, O_WRONLY);
    } else {
        spawn.openNothing(STDIN_FILENO, O_RDONLY);
    }
    pid_t process = 0;
    const int failed = posix_spawn(&process, file.c_str(), &spawn.actions, &spawn.attributes, pointers(words).data(),
                                   pointers(environment).data());
    if (failed) return systemError("start", program, failed);
    limit(process, RLIMIT_AS, settings.memory); // it has read nothing from us yet
    limit(process, RLIMIT_CPU, settings.seconds);
    if (pipes) pipes->output.in.close();

    auto state = std::make_shared<State>(process);
    try {
        // Nobody joins it: it ends with the process that it watches, or with ours.
        std::thread([state] { state->watch(); }).detach();
    } catch (const std::system_error&) {
        if (pipes) state->kill(); // it would wait for us
        state->watch();
    }
    return Process(state, pipes);
}

Result<void> Process::talk(const Talk& talk) {
    if (!pipes) return Error{EINVAL, "The program was started without pipes"};
    bool open = true;
    while (open) {
        const bool ended = state->ended.wait(0); // before the last look: what it has started may keep the pipe open
        pollfd ready[] = {{pipes->output.out.number, POLLIN, 0}, {pipes->input.in.number, POLLOUT, 0}};
        poll(ready, 2, ended ? 0 : lookEvery);
        auto taken = Pipes::nothingYet;
        pipes->moved = 0;
        if (ready[0].revents) taken = pipes->take(talk);
        if (ready[1].revents) pipes->give(talk);
        if (taken == Pipes::enough || !talk.goesOn()) {
            end();
            return Error{ECANCELED, std::strerror(ECANCELED)};
        }
        // The pipes hold much more: to be woken for each little piece would cost both sides more than the work on it.
        constexpr size_t little = 1 << 16;
        if (!ended && pipes->moved < little) std::this_thread::sleep_for(std::chrono::microseconds(200));
        open = taken != Pipes::allOfIt && !(ended && taken == Pipes::nothingYet);
    }
    pipes->input.in.close();
    while (!wait(lookEvery))
        if (!talk.goesOn()) {
            end();
            return Error{ECANCELED, std::strerror(ECANCELED)};
        }
    return {};
}

void Process::end() const { state->kill(); }
Event& Process::ended() const { return state->ended; }
bool Process::wait(int milliseconds) const { return state->ended.wait(milliseconds); }
int Process::exitCode() const { return state->exitCode; }
