// Keeps the drawing thread of a view from reading the document while the document changes.
#pragma once

#include <atomic>
#include <condition_variable>
#include <mutex>

class DatabaseGate {
public:
    // Called on the document's thread. Waits until the drawing thread has stopped reading.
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

    // Used on the drawing thread. If it converts to true, the document may be read during its lifetime.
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
