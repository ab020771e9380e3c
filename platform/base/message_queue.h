// The message queue that each thread has, and the only place where a thread waits for messages.
//
// The queue holds posted messages and component calls in the order of their arrival. Message sources produce further
// messages on demand (input first, then paints, then timers): they are asked when no posted message fits. On the main
// thread a WaitHost replaces the blocking wait by the desktop's event loop.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <initializer_list>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "platform/base/events.h"
#include "platform/base/message.h"
#include "platform/base/thread.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

// Which messages to take: for one window and its children, within a range of numbers. By default all.
struct MessageFilter {
    HWND window = nullptr;
    UINT first = 0, last = 0; // both 0 = all messages
    bool threadOnly = false;  // only messages without a window
    bool all() const { return !window && !first && !last && !threadOnly; }
    bool matches(const MSG& message) const;
};

// Registered by the windows layer: tells whether a window lies within another one.
void setIsChildWindow(bool (*isChild)(HWND parent, HWND window));

// Produces messages that aren't posted, such as paints and timers. Sources are called on the queue's thread only, in
// the order in which they were added.
class MessageSource {
public:
    virtual ~MessageSource() = default;
    virtual bool next(const MessageFilter& filter, bool remove, MSG& message) = 0;
    virtual int timeUntilNext() = 0; // milliseconds; 0 = a message is ready, waitForever = none is expected
};

// Waits in the desktop's event loop instead of the queue's own wait.
class WaitHost {
public:
    virtual ~WaitHost() = default;
    virtual void wait(int milliseconds) = 0; // until wake() is called, input arrives, or the time is up
    virtual void poll() = 0;                 // handles what has arrived, without waiting
    virtual void wake() = 0; // may be called from any thread; if no wait is running, the next one returns at once
};

class MessageQueue {
public:
    static MessageQueue& current();                             // that of the calling thread
    static std::shared_ptr<MessageQueue> ofThread(ThreadId id); // null if the thread has ended
    explicit MessageQueue(ThreadId owner);
    ~MessageQueue();
    ThreadId thread() const { return owner; }

    // May be called from any thread. False = the thread has ended, and the message is lost.
    bool post(const MSG& message); // if the time is 0, the current one is filled in
    bool post(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
    using Call = std::function<void()>;
    bool postCall(Call call); // runs on the queue's thread when that takes messages
    // Runs the call on the queue's thread and waits for its end; on that thread itself it runs at once. Incoming calls
    // of the waiting thread are handled meanwhile. False also if the thread ended before it ran the call.
    bool sendCall(Call call);
    void postQuit(int exitCode); // takes effect when all posted messages have been taken
    void wake();                 // ends a wait() with WaitResult::woken

    // All functions from here on may be called only on the queue's own thread.
    //
    // Checks for a message and optionally removes it. Without a filter, all calls that arrived before the message are
    // run first.
    bool peek(MSG& message, const MessageFilter& filter = {}, bool remove = true);
    // Waits for a message. False = quit, with the exit code in wParam. After it has run calls it returns an empty
    // message, so that the caller's loop does its idle work.
    bool get(MSG& message, const MessageFilter& filter = {});

    enum class WaitResult { event, message, woken, timeout };
    struct Waited {
        WaitResult result;
        size_t event = 0; // index of the signalled event
    };
    // Waits for an event or a message; events are reported first. Messages and calls stay in the queue.
    Waited wait(int milliseconds, std::span<Event* const> events = {});
    Waited wait(int milliseconds, std::initializer_list<Event*> events) {
        return wait(milliseconds, std::span<Event* const>(events.begin(), events.size()));
    }
    // Waits for the event and runs incoming calls meanwhile, but handles no messages.
    bool waitServingCalls(Event& event, int milliseconds = waitForever);

    // For threads that only handle calls: true if a call has arrived or wake() was called.
    bool waitForCalls(int milliseconds = waitForever);

    bool hasCalls() const;
    size_t serveCalls(); // runs all calls that have arrived; returns their number
    bool hasMessage(const MessageFilter& filter = {});
    void removeMessages(const MessageFilter& filter); // called when a window is destroyed

    void addSource(MessageSource* source); // not owned
    void removeSource(MessageSource* source);
    void setHost(WaitHost* host); // not owned; null = the queue's own wait

private:
    struct PendingCall;
    struct Posted {
        MSG message;
        uint64_t order;
    };
    struct PostedCall {
        std::shared_ptr<PendingCall> call;
        uint64_t order;
    };
    friend class Event;
    friend class Thread;
    friend struct OwnQueue;

    bool add(std::shared_ptr<PendingCall> call);
    void notify();
    void notifyLocked();
    void close(); // when the thread ends: fails all pending calls, so that their callers stop waiting
    std::shared_ptr<PendingCall> takeCall(uint64_t before);
    size_t serveCallsBefore(uint64_t order);
    uint64_t firstPosted() const;
    bool takePosted(MSG& message, const MessageFilter& filter, bool remove);
    bool takeQuit(MSG& message, bool remove);
    bool takeFromSources(MSG& message, const MessageFilter& filter, bool remove);
    bool somethingReady();
    int timeUntilSource(int atMost);
    uint64_t arrivalsSoFar() const;
    void blockUnlessArrived(uint64_t seen, int milliseconds);
    enum class For { everything, calls, callsOrWake };
    Waited waitFor(For what, int milliseconds, std::span<Event* const> events);

    const ThreadId owner;
    mutable std::mutex lock;
    std::condition_variable changed;
    std::deque<Posted> messages;
    std::deque<PostedCall> calls;
    uint64_t nextOrder = 1;
    // Counts everything that may end a wait. A function that is about to block passes the count that it has seen and
    // doesn't block if it has changed since, so nested loops can't miss each other's wake-ups.
    uint64_t arrivals = 0;
    uint64_t callsTaken = 0; // used on the queue's own thread only
    int blocked = 0;         // nesting depth of waits in the host
    bool wakeRequested = false, quitPosted = false, closed = false;
    int quitCode = 0;
    WaitHost* host = nullptr;
    std::vector<MessageSource*> sources;
};

#pragma GCC visibility pop
