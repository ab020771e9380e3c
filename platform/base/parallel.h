// Work that is shared among threads.
#pragma once

#include <functional>

#pragma GCC visibility push(default)

// Cuts 0 to count into pieces, which as many threads work on, the calling one among them. Returns when all is done, and
// throws what a piece has thrown.
void inParallel(int count, int threads, const std::function<void(int from, int to)>& work);

// While it lives, all that its thread shares out stays with it: for threads of which there are as many as cores.
class WorksAlone {
public:
    WorksAlone();
    ~WorksAlone();
    WorksAlone(const WorksAlone&) = delete;
    static bool isOn(); // for this thread: then ways that only pay with several aren't worth beginning

private:
    const bool before;
};

// As many as there are cores, or fewer where each would get less than its share.
int threadsFor(size_t count, size_t share);

#pragma GCC visibility pop
