// Events and locks between threads and processes. To wait for events and messages together, use MessageQueue::wait().
#pragma once

#include <memory>
#include <mutex>
#include <string>

#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

constexpr int waitForever = -1;

class Event {
public:
    enum Kind { autoReset, manualReset }; // autoReset: the first successful wait resets the signal
    explicit Event(Kind kind = autoReset, bool signalled = false);
    ~Event();
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    void set();
    void reset();
    // True = signalled; 0 checks without waiting. Handles neither messages nor calls meanwhile.
    bool wait(int milliseconds = waitForever);

private:
    friend class MessageQueue;
    friend class EventWaiter;
    struct State;
    std::shared_ptr<State> state; // shared, so that it outlives the event while another thread is still inside set()
};

// Re-entrant: the thread that holds it may lock it again.
using CriticalSection = std::recursive_mutex;

// A re-entrant lock between threads and between the processes of this user. The system releases it when a process dies.
// If the name is an absolute path, the lock file lies beside that file.
class NamedMutex {
public:
    explicit NamedMutex(std::string_view name);
    ~NamedMutex();
    bool lock(int milliseconds = waitForever); // false = timeout, or the lock file can't be created
    void unlock();

private:
    struct State;
    std::shared_ptr<State> state; // one per name in this process
};

// Memory that several processes of this user share under one name. A new block is filled with zeros.
class SharedMemory {
public:
    static Result<SharedMemory> open(std::string_view name, size_t size);
    SharedMemory(SharedMemory&& other) noexcept;
    SharedMemory& operator=(SharedMemory&& other) noexcept;
    ~SharedMemory();
    void* data() const { return start; }
    size_t size() const { return length; }
    bool wasCreated() const { return created; }

private:
    SharedMemory() = default;
    void* start = nullptr;
    size_t length = 0;
    int descriptor = -1;
    bool created = false;
};

#pragma GCC visibility pop
