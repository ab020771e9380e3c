// Threads with a message queue. To end one, ask it to end and join it.
#pragma once

#include <functional>
#include <memory>
#include <stop_token>
#include <string>
#include <thread>

#include "platform/base/events.h"

#pragma GCC visibility push(default)

using ThreadId = uint32_t; // never reused within a process; 0 = no thread
ThreadId GetCurrentThreadId();
bool isMainThread();

enum class ThreadPriority { idle, belowNormal, normal, aboveNormal };
// For the calling thread; without the rights that "above" needs, the priority stays normal.
void setThreadPriority(ThreadPriority priority);

class MessageQueue;

class Thread {
public:
    using Work = std::function<void(std::stop_token)>;
    Thread() = default;
    Thread(std::string name, Work work, ThreadPriority priority = ThreadPriority::normal);
    Thread(Thread&&) noexcept = default;
    Thread& operator=(Thread&& other) noexcept;
    ~Thread(); // calls askToEnd() and join()

    void askToEnd(); // requests a stop through the stop token of the work, and wakes the thread's queue
    void join();     // blocks, without handling messages or calls
    bool hasEnded(int milliseconds = 0) const; // waits at most this long
    Event& ended() const; // signalled when the work has returned; to be waited for together with messages

    ThreadId id() const;
    MessageQueue& queue() const;
    explicit operator bool() const { return thread.joinable(); }

private:
    struct State;
    std::shared_ptr<State> state;
    std::thread thread;
};

void Sleep(uint32_t milliseconds);

#pragma GCC visibility pop
