// The one queue of each thread, and the only place where a thread waits for messages.
//
// In it stand posted messages and component calls, in the order in which they came. Sources add messages that are made
// on demand (input, then paints, then timers): they are asked when nothing posted fits. A host replaces the main
// thread's blocking wait by the desktop's event loop.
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

// A window (with its children) and a range of messages; nothing set = everything.
struct MessageFilter {
    HWND window = nullptr;
    UINT first = 0, last = 0; // both 0 = all
    bool threadOnly = false;  // only messages for no window
    bool all() const { return !window && !first && !last && !threadOnly; }
    bool matches(const MSG& message) const;
};

// The windows layer tells what "with its children" means.
void setIsChildWindow(bool (*isChild)(HWND parent, HWND window));

// Messages that nobody posted. Called on the queue's thread only, in the order in which the sources were added.
class MessageSource {
public:
    virtual ~MessageSource() = default;
    virtual bool next(const MessageFilter& filter, bool remove, MSG& message) = 0;
    virtual int timeUntilNext() = 0; // milliseconds; 0 = one is ready, waitForever = none in sight
};

// The desktop's event loop in place of the plain wait.
class WaitHost {
public:
    virtual ~WaitHost() = default;
    virtual void wait(int milliseconds) = 0; // until wake(), input of its own, or the time is up
    virtual void poll() = 0;                 // takes in what has arrived, without waiting
    virtual void wake() = 0;                 // from any thread; also ends a wait that has not begun yet
};

class MessageQueue {
public:
    static MessageQueue& current();                             // the calling thread's
    static std::shared_ptr<MessageQueue> ofThread(ThreadId id); // null when the thread is gone
    explicit MessageQueue(ThreadId owner);
    ~MessageQueue();
    ThreadId thread() const { return owner; }

    // From any thread. False = the thread is gone, and nothing will happen.
    bool post(const MSG& message); // its time is filled in when 0
    bool post(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
    using Call = std::function<void()>;
    bool postCall(Call call); // runs when the thread takes messages
    // Runs on that thread and returns afterwards; at once on the own one. Serves the caller's incoming calls while it
    // waits. False also when the thread ended before it came to the call.
    bool sendCall(Call call);
    void postQuit(int exitCode); // seen when all posted messages are taken
    void wake();                 // ends a wait() with WaitResult::woken

    // From here on: the queue's own thread only.
    // Looks for a message, or takes it. Without a filter it serves the calls in front of it.
    bool peek(MSG& message, const MessageFilter& filter = {}, bool remove = true);
    // Waits for a message. False = quit: the code stands in wParam. After serving calls it gives an empty message, so
    // that idle work follows.
    bool get(MSG& message, const MessageFilter& filter = {});

    enum class WaitResult { event, message, woken, timeout };
    struct Waited {
        WaitResult result;
        size_t event = 0; // which of the events
    };
    // A signalled event is reported before a message. Messages stay where they are, calls too.
    Waited wait(int milliseconds, std::span<Event* const> events = {});
    Waited wait(int milliseconds, std::initializer_list<Event*> events) {
        return wait(milliseconds, std::span<Event* const>(events.begin(), events.size()));
    }
    // Waits for the event and serves calls, no messages.
    bool waitServingCalls(Event& event, int milliseconds = waitForever);

    // For threads that live on calls alone: true when one waits or wake() was called.
    bool waitForCalls(int milliseconds = waitForever);

    bool hasCalls() const;
    size_t serveCalls(); // all that wait now; how many ran
    bool hasMessage(const MessageFilter& filter = {});
    void removeMessages(const MessageFilter& filter); // for a window that is destroyed

    void addSource(MessageSource* source); // borrowed
    void removeSource(MessageSource* source);
    void setHost(WaitHost* host); // borrowed; null = the plain wait again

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
    void close(); // the thread ends: who waits for a call here hears that nothing came of it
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
    // Counts everything that may end a wait. Who wants to block tells what he had seen, so nested loops can't swallow
    // each other's wake-ups.
    uint64_t arrivals = 0;
    uint64_t callsTaken = 0; // known to the queue's own thread
    int blocked = 0;         // how deep the thread stands in its host's wait
    bool wakeRequested = false, quitPosted = false, closed = false;
    int quitCode = 0;
    WaitHost* host = nullptr;
    std::vector<MessageSource*> sources;
};

#pragma GCC visibility pop
