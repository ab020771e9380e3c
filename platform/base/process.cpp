#include "platform/base/process.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/prctl.h>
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
#include <future>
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
    std::atomic<bool> ranOutOfTime = false;

    void watch() {
        siginfo_t death{};
        while (waitid(P_PID, id_t(process), &death, WEXITED | WNOWAIT) < 0 && errno == EINTR) {
        }
        {
            const std::lock_guard guard(lock); // from here on the process number may be reused by another program
            int status = 0;
            if (waitpid(process, &status, 0) > 0 && WIFEXITED(status)) exitCode = WEXITSTATUS(status);
            ranOutOfTime = WIFSIGNALED(status) && WTERMSIG(status) == SIGXCPU;
            process = 0;
        }
        ended.set();
    }
    void kill() {
        const std::lock_guard guard(lock);
        if (process) ::kill(process, SIGKILL);
    }
    void limit(__rlimit_resource what, uint64_t most) {
        const std::lock_guard guard(lock);
        // RLIMIT_CPU: at the soft limit the program gets SIGXCPU, by which ranOutOfTime() recognises this case. At the
        // hard limit it gets SIGKILL, as from end().
        const rlimit both{most, most + 1};
        if (process && most) prlimit(process, what, &both, nullptr);
    }

private:
    std::mutex lock;
    pid_t process;
};

namespace {
constexpr int lookEvery = 50; // milliseconds between checks whether to stop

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
    Descriptor out, in; // `in` is the end for writing, `out` the end for reading
    bool open() {
        int ends[2];
        if (pipe2(ends, O_CLOEXEC) != 0) return false;
        out = Descriptor(ends[0]);
        in = Descriptor(ends[1]);
        return true;
    }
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

// How to start a program.
struct Beginning {
    const char* file;
    char* const* words;
    char* const* environment;
    const char* folder;                       // null: that of this process
    int input = -1, output = -1, errors = -1; // -1: that of this process
    bool endsWithUs;
};

bool hand(int number, int as) {
    if (number < 0) return true;
    return number == as ? fcntl(number, F_SETFD, 0) == 0 : dup2(number, as) == as;
}

// Runs in the child, which shares our memory and signal handlers until it executes the program: only system calls are
// allowed here.
bool begin(const Beginning& program, pid_t parent) {
    struct sigaction usual {};
    usual.sa_handler = SIG_DFL;
    for (int signal = 1; signal < NSIG; ++signal)
        sigaction(signal, &usual, nullptr);
    if (program.endsWithUs) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        if (getppid() != parent) return false; // our process ended before the signal was requested
    }
    if (program.folder && chdir(program.folder) != 0) return false;
    if (!hand(program.input, STDIN_FILENO) || !hand(program.output, STDOUT_FILENO) ||
        !hand(program.errors, STDERR_FILENO))
        return false;
    sigset_t none;
    sigemptyset(&none);
    sigprocmask(SIG_SETMASK, &none, nullptr);
    execve(program.file, program.words, program.environment);
    return false;
}

// Returns the process number, or the reason why the program couldn't be started.
Result<pid_t> run(const Beginning& program) {
    Pipe failure; // closes when the program is executed
    if (!failure.open()) return Error{errno, std::strerror(errno)};
    sigset_t all, before;
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &before);
    // vfork(), since fork() would copy the page tables of our memory, which takes long.
    const pid_t parent = getpid(), process = vfork();
    if (process == 0) {
        begin(program, parent);
        const int why = errno;
        _exit(write(failure.in.number, &why, sizeof why) == sizeof why ? 127 : 126);
    }
    const int whyNone = errno;
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    if (process < 0) return Error{whyNone, std::strerror(whyNone)};
    failure.in.close();
    int why = 0;
    ssize_t count = 0;
    while ((count = read(failure.out.number, &why, sizeof why)) < 0 && errno == EINTR) {
    }
    if (count <= 0) return process;
    waitpid(process, nullptr, 0);
    return Error{why, std::strerror(why)};
}
} // namespace

struct Process::Pipes {
    Pipe input, output;
    // The reading end of the program's input stays open in this process, too. Otherwise we would get SIGPIPE if the
    // program stops reading.
    Result<void> open() {
        if (!input.open() || !output.open()) return Error{errno, std::strerror(errno)};
        fcntl(input.in.number, F_SETFL, O_NONBLOCK);
        fcntl(output.out.number, F_SETFL, O_NONBLOCK);
        for (const int pipe : {input.in.number, output.out.number})
            fcntl(pipe, F_SETPIPE_SZ, 1 << 20); // larger, so that both sides can work at the same time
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

    size_t moved = 0; // in both directions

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

    const std::vector<char*> wordList = pointers(words), environmentList = pointers(environment);
    Beginning beginning{.file = file.c_str(),
                        .words = wordList.data(),
                        .environment = environmentList.data(),
                        .folder = settings.folder.empty() ? nullptr : settings.folder.c_str(),
                        .endsWithUs = settings.talks};

    const Descriptor nothing(open("/dev/null", O_RDWR | O_CLOEXEC));
    beginning.input = nothing.number;
    std::shared_ptr<Pipes> pipes;
    if (settings.talks) {
        pipes = std::make_shared<Pipes>();
        if (const auto opened = pipes->open(); !opened) return opened.error();
        beginning.input = pipes->input.out.number;
        beginning.output = pipes->output.in.number;
        beginning.errors = nothing.number;
    }

    // PR_SET_PDEATHSIG ends the program when the thread that started it ends. So it is started by the thread that
    // watches it, which lives longer.
    std::promise<Result<std::shared_ptr<State>>> start;
    auto started = start.get_future();
    try {
        // Never joined: the thread ends with the process that it watches, or with ours.
        std::thread([start = std::move(start), &beginning]() mutable {
            const Result<pid_t> process = run(beginning);
            if (!process) return start.set_value(process.error());
            const auto state = std::make_shared<State>(*process);
            start.set_value(state);
            state->watch();
        }).detach();
    } catch (const std::system_error& none) {
        return systemError("start", program, none.code().value());
    }
    const auto state = started.get();
    if (!state) return systemError("start", program, state.error().code);
    (*state)->limit(RLIMIT_AS, settings.memory); // in time, since the program hasn't read any input yet
    (*state)->limit(RLIMIT_CPU, settings.seconds);
    if (pipes) pipes->output.in.close();
    return Process(*state, pipes);
}

Result<void> Process::talk(const Talk& talk) {
    if (!pipes) return Error{EINVAL, "The program was started without pipes"};
    bool open = true;
    while (open) {
        // Checked before the last read, since child processes of the program may keep the pipe open.
        const bool ended = state->ended.wait(0);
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
        // Waits until there is more than a little to move: waking up for each small piece would cost more time than the
        // work on it.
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
bool Process::ranOutOfTime() const { return state->ranOutOfTime; }
