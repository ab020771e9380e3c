// Distributes the rows of a picture over several threads.
#pragma once

#include <cstddef>
#include <functional>

// Calls work(from, to) for consecutive ranges of the rows 0 to count, on several threads if there is enough data, and
// returns when all are done. The result must not depend on the ranges. If work() throws, the exception is rethrown
// after the other ranges are done.
void parallelRows(int count, size_t bytesPerRow, const std::function<void(int from, int to)>& work);

void fixThreads(
    int count); // the number of threads, for tests and comparisons; 0 = chosen by amount of data and number of cores
