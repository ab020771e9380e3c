// Other programs, started with lists of arguments and never through a shell.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/base/events.h"
#include "platform/base/result.h"

#pragma GCC visibility push(default)

class Process {
public:
    // The program's full path, or the bare name of one of the suite's own. Without a folder it starts in ours. It goes
    // on when this object ends.
    static Result<Process> start(const std::string& program, const std::vector<std::string>& arguments,
                                 const std::string& folder = {});

    Event& ended() const; // for waits with messages or calls
    bool wait(int milliseconds = waitForever) const;
    int exitCode() const; // -1 while it runs and after a death by a signal

private:
    struct State;
    explicit Process(std::shared_ptr<State> state)
        : state(std::move(state)) {}
    std::shared_ptr<State> state;
};

#pragma GCC visibility pop
