// Splits the rows of a picture over the cores.
#pragma once

#include <cstddef>
#include <functional>

// Calls work(from, to) for all rows from 0 to count in pieces, on several threads when the bytes are worth it, and
// returns when all are done. The rows must come out the same however they are cut. An exception of the work is passed
// on after the other pieces have ended.
void parallelRows(int count, size_t bytesPerRow, const std::function<void(int from, int to)>& work);

void fixThreads(
    int count); // always so many, for tests and comparisons; 0 = as many as the work and the cores are worth
