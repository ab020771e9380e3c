// Threads that are asked to end and then joined. Each owns a message queue from its first moment.
#pragma once

#include <functional>
#include <memory>
#include <stop_token>
#include <string>
#include <thread>

#include "platform/base/events.h"

#pragma GCC visibility push(default)

using ThreadId = uint32_t; // never used twice in a process; 0 = no thread
ThreadId GetCurrentThreadId();
bool isMainThread();

enum class ThreadPriority { idle, belowNormal, normal, aboveNormal };
void setThreadPriority(ThreadPriority priority); // of the calling thread; "above" needs rights and else stays normal

class MessageQueue;

class Thread {
public:
    using Work = std::function<void(std::stop_token)>;
    Thread() = default;
    Thread(std::string name, Work work, ThreadPriority priority = ThreadPriority::normal);
    Thread(Thread&&) noexcept = default;
    Thread& operator=(Thread&& other) noexcept;
    ~Thread(); // askToEnd() and join()

    void askToEnd();                           // sets the work's stop token and wakes the thread's queue
    void join();                               // doesn't serve messages or calls meanwhile
    bool hasEnded(int milliseconds = 0) const; // waits so long
    Event& ended() const;                      // signalled for good when the work has returned: for waits with messages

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
