// Cancels the computation of previews that are no longer needed.
#pragma once

#include <stop_token>

#pragma GCC visibility push(default)

// While this object exists, operations of the library on this thread end early if the token requests it. They then
// fail, and images that they were modifying are incomplete.
class StoppableEffects {
public:
    explicit StoppableEffects(std::stop_token stop);
    ~StoppableEffects();
    StoppableEffects(const StoppableEffects&) = delete;
    static bool AreStopped(); // whether operations on this thread should end; for other long computations

private:
    std::stop_token before;
};

#pragma GCC visibility pop
