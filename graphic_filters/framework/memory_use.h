// The memory that the pages of a file need while it is read, and its limit. Thread-safe.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>

class MemoryUse {
public:
    explicit MemoryUse(uint64_t most)
        : most(most) {}
    void add(size_t bytes) {
        if (used.fetch_add(bytes) + bytes > most) exceeded = true;
    }
    void remove(size_t bytes) { used -= bytes; }
    bool isExceeded() const { return exceeded.load(std::memory_order_relaxed); } // remains true afterwards

private:
    const uint64_t most;
    std::atomic<uint64_t> used = 0;
    std::atomic<bool> exceeded = false;
};
