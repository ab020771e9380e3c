// Keeps a drawing thread off a document while this changes.
#pragma once

#include <atomic>
#include <condition_variable>
#include <mutex>

class DatabaseGate {
public:
    // On the document's thread. Returns when nobody reads the document any more.
    void close() {
        wanted = true;
        std::unique_lock lock(mutex);
        closed = true;
        left.wait(lock, [this] { return inside == 0; });
    }
    void open() {
        const std::lock_guard lock(mutex);
        closed = false;
        wanted = false;
    }

    // On the drawing thread: while it lives the document may be read, if it says so.
    class Visit {
    public:
        explicit Visit(DatabaseGate& gate)
            : gate(gate) {
            const std::lock_guard lock(gate.mutex);
            isInside = !gate.closed;
            gate.inside += isInside;
        }
        ~Visit() {
            if (!isInside) return;
            const std::lock_guard lock(gate.mutex);
            --gate.inside;
            gate.left.notify_all();
        }
        Visit(const Visit&) = delete;
        Visit& operator=(const Visit&) = delete;
        explicit operator bool() const { return isInside; }

    private:
        DatabaseGate& gate;
        bool isInside;
    };
    bool hasToLeave() const { return wanted; }

private:
    std::mutex mutex;
    std::condition_variable left;
    bool closed = false;
    int inside = 0;
    std::atomic<bool> wanted = false;
};
