// For previews: work that nobody waits for any more needn't be finished.
#pragma once

#include <stop_token>

#pragma GCC visibility push(default)

// While it lives, what this thread has the library compute ends early when the token asks for it. The functions then
// fail, and images that they were changing are worth nothing.
class StoppableEffects {
public:
    explicit StoppableEffects(std::stop_token stop);
    ~StoppableEffects();
    StoppableEffects(const StoppableEffects&) = delete;
    static bool AreStopped(); // on this thread, for other long work of the same kind

private:
    std::stop_token before;
};

#pragma GCC visibility pop
