// Starts other programs, with argument lists and never through a shell.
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

// The full path of an installed program; empty if it isn't found.
std::string findProgram(const std::string& name);

struct ProcessSettings {
    std::string folder = {};                   // the working folder; "" = that of this process
    std::vector<std::string> environment = {}; // "NAME=value", in addition to the environment of this process
    // Connects input and output with talk(), discards error messages, and ends the program with this process.
    bool talks = false;
    uint64_t memory = 0;  // limit of its memory in bytes; 0 = none
    unsigned seconds = 0; // limit of its processor time, after which it is killed; 0 = none
};

// Callbacks for a program's input and output. They run on the thread that called talk().
struct Talk {
    // Returns the next bytes, which must stay valid until its next call; empty = the end.
    std::function<std::span<const uint8_t>()> input;
    std::function<bool(std::span<const uint8_t>)> output; // returns false to stop the program
    // Called several times a second, even without any data; returns false to stop the program.
    std::function<bool()> goesOn = [] { return true; };
};

class Process {
public:
    // Takes a full path, or the name of one of the suite's own programs. The program goes on running when this object
    // is destroyed.
    static Result<Process> start(const std::string& program, const std::vector<std::string>& arguments,
                                 const ProcessSettings& settings = {});

    // Returns when the program has ended. If a callback has stopped it, the error is ECANCELED.
    Result<void> talk(const Talk& talk);
    void end() const; // kills it

    Event& ended() const; // signalled at the end; to be waited for together with messages or calls
    bool wait(int milliseconds = waitForever) const;
    int exitCode() const;      // -1 while it runs and after a death by a signal
    bool ranOutOfTime() const; // it was ended because it had used up the CPU time in its settings

private:
    struct State;
    struct Pipes;
    Process(std::shared_ptr<State> state, std::shared_ptr<Pipes> pipes)
        : state(std::move(state))
        , pipes(std::move(pipes)) {}
    std::shared_ptr<State> state;
    std::shared_ptr<Pipes> pipes; // null if the program was started without `talks`
};

#pragma GCC visibility pop
