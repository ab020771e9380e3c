// Distributes work over several threads.
#pragma once

#include <functional>

#pragma GCC visibility push(default)

// Splits the range from 0 to count into pieces and works on them with the given number of threads, the calling one
// included. Returns when all pieces are done; rethrows the exception of a piece.
void inParallel(int count, int threads, const std::function<void(int from, int to)>& work);

// While it exists, inParallel() uses only the calling thread. For worker threads of which there is one for each core
// already.
class WorksAlone {
public:
    WorksAlone();
    ~WorksAlone();
    WorksAlone(const WorksAlone&) = delete;
    // For the calling thread. If true, algorithms that only pay off with several threads should be avoided.
    static bool isOn();

private:
    const bool before;
};

// The number of cores, or fewer so that each thread gets at least `share` of the `count` items.
int threadsFor(size_t count, size_t share);

#pragma GCC visibility pop
