/*
 * Writes blocks on a thread that the first add() starts. A queue passes full blocks to it, and
 * emptied ones come back for reuse. One mutex guards both lists and the failure flag.
 */
#include "graphic_filters/framework/block_writer.h"

namespace {
constexpr size_t mostWaiting = 8;
}

bool BlockWriter::add(Block& block) {
    std::unique_lock lock(mutex);
    if (!thread) thread = Thread("FileWriter", [this](const std::stop_token& stop) { work(stop); });
    if (!thread) { // the system couldn't start the thread, so the block is written here
        hasFailed |= !file.write(block.data(), block.size());
        block.clear();
        return !hasFailed;
    }
    // Holds the caller back while eight blocks wait, which limits the memory used.
    changed.wait(lock, [this] { return waiting.size() < mostWaiting; });
    waiting.push_back(std::move(block));
    block = {};
    if (!written.empty()) {
        block = std::move(written.back());
        written.pop_back();
        block.clear();
    }
    changed.notify_all();
    return !hasFailed;
}

ReplaceFile& BlockWriter::finish() {
    std::unique_lock lock(mutex);
    // A block leaves the queue after its write, so an empty queue means that nothing is still
    // being written.
    changed.wait(lock, [this] { return waiting.empty(); });
    return file;
}

void BlockWriter::work(const std::stop_token& stop) {
    std::unique_lock lock(mutex);
    while (changed.wait(lock, stop, [this] { return !waiting.empty(); })) {
        Block& block = waiting.front(); // the reference remains valid when add() appends other blocks
        // Unlocked during the slow write, so that add() can go on.
        lock.unlock();
        const bool isDone = bool(file.write(block.data(), block.size()));
        lock.lock();
        hasFailed |= !isDone;
        written.push_back(std::move(block));
        waiting.pop_front();
        changed.notify_all();
    }
}
