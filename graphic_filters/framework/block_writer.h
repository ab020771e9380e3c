// Writes a file on its own thread, while the caller prepares the next block.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <vector>

#include "platform/base/replace_file.h"
#include "platform/base/thread.h"

class BlockWriter {
public:
    using Block = std::vector<uint8_t>;
    explicit BlockWriter(ReplaceFile file)
        : file(std::move(file)) {}

    bool add(Block& block); // takes the block's bytes and leaves it empty; false: an earlier block couldn't be written
    // Waits until everything is written. The returned file remembers a failure; the caller may use it until the next
    // add().
    ReplaceFile& finish();

private:
    void work(const std::stop_token& stop);

    ReplaceFile file;
    std::mutex mutex;
    std::condition_variable_any changed;
    std::deque<Block> waiting; // the thread is writing the first one
    std::vector<Block> written;
    bool hasFailed = false;
    Thread thread; // started by the first add()
};
