// What threads wait for and lock. Waits on events plus messages: MessageQueue::wait().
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
    enum Kind { autoReset, manualReset }; // autoReset: one successful wait takes the signal
    explicit Event(Kind kind = autoReset, bool signalled = false);
    ~Event();
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    void set();
    void reset();
    bool wait(int milliseconds = waitForever); // true = signalled; 0 only looks. Serves neither messages nor calls.

private:
    friend class MessageQueue;
    friend class EventWaiter;
    struct State;
    std::shared_ptr<State> state; // outlives the event while another thread is still inside set()
};

// May be taken again by the thread that holds it.
using CriticalSection = std::recursive_mutex;

// Excludes other threads and other processes of this user. Re-entrant; a process that dies lets go. An absolute path as
// its name puts the lock beside that file.
class NamedMutex {
public:
    explicit NamedMutex(std::string_view name);
    ~NamedMutex();
    bool lock(int milliseconds = waitForever); // false = the time is up or the lock file can't be made
    void unlock();

private:
    struct State;
    std::shared_ptr<State> state; // one for each name in the process
};

// Memory that several processes of this user see under one name. Zeroed when new.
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
