// Other programs, started with lists of arguments and never through a shell.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/base/events.h"
#include "platform/base/result.h"

#pragma GCC visibility push(default)

// The full path of a program that the desktop has installed; empty when there is none.
std::string findProgram(const std::string& name);

struct ProcessSettings {
    std::string folder = {};                   // where it starts; none: ours
    std::vector<std::string> environment = {}; // "NAME=value", in addition to ours
    bool talks = false;   // input and output go through talk(), errors nowhere, and it ends with our process
    uint64_t memory = 0;  // bytes that it may take; 0 = no limit
    unsigned seconds = 0; // of work before it is killed; 0 = no limit
};

// What goes through a program's input and output, on the thread that called talk().
struct Talk {
    std::function<std::span<const uint8_t>()> input; // the next bytes, valid until it is asked again; none: the end
    std::function<bool(std::span<const uint8_t>)> output; // false = enough
    std::function<bool()> goesOn = [] { return true; };   // asked several times a second, also when nothing moves
};

class Process {
public:
    // The program's full path, or the bare name of one of the suite's own. It goes on when this object ends.
    static Result<Process> start(const std::string& program, const std::vector<std::string>& arguments,
                                 const ProcessSettings& settings = {});

    // Lasts until the program has ended. Who says "enough" gets ECANCELED, and the program is ended.
    Result<void> talk(const Talk& talk);
    void end() const; // at once, without asking it

    Event& ended() const; // for waits with messages or calls
    bool wait(int milliseconds = waitForever) const;
    int exitCode() const;      // -1 while it runs and after a death by a signal
    bool ranOutOfTime() const; // ended since it worked longer than its settings allow

private:
    struct State;
    struct Pipes;
    Process(std::shared_ptr<State> state, std::shared_ptr<Pipes> pipes)
        : state(std::move(state))
        , pipes(std::move(pipes)) {}
    std::shared_ptr<State> state;
    std::shared_ptr<Pipes> pipes; // null: it doesn't talk
};

#pragma GCC visibility pop
