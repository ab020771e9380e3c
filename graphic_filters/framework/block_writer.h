// Writes a file on a thread of its own while its maker goes on with the next part.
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

    bool add(Block& block); // takes its bytes and leaves it empty; false: one before it couldn't be written
    // Waits until all is written; the file, which remembers a failure, is the caller's until the next add().
    ReplaceFile& finish();

private:
    void work(const std::stop_token& stop);

    ReplaceFile file;
    std::mutex mutex;
    std::condition_variable_any changed;
    std::deque<Block> waiting; // the first one is being written
    std::vector<Block> written;
    bool hasFailed = false;
    Thread thread; // from the second block on
};
