/*
 * Runs work on named threads and gives each thread a message queue that others can find by its id.
 * The registry owns the queues, while a thread reaches its own through a thread-local pointer. A
 * queue for a Thread is made before the thread starts and adopted as its first step; other threads
 * get theirs at the first call of MessageQueue::current(). At the end the queue is closed and
 * taken out of the registry, and then the event is set that hasEnded() waits for.
 */
#include "platform/base/thread.h"

#include <pthread.h>
#include <sys/resource.h>
#include <unistd.h>

#include <atomic>
#include <map>
#include <system_error>

#include "platform/base/debug.h"
#include "platform/base/message_queue.h"
#include "platform/base/text.h"
#include "platform/base/thread_queue.h"

namespace {
struct Registry {
    std::mutex lock;
    std::map<ThreadId, std::shared_ptr<MessageQueue>> queues;
};
Registry& registry() {
    static auto* all = new Registry; // never destroyed: threads may still run when main() has returned
    return *all;
}

// A plain pointer, so that it can still be read while other thread-local objects are destroyed.
thread_local MessageQueue* ownQueue = nullptr;
// Keeps current() from making a second queue while the thread's remaining objects are destroyed.
thread_local bool ended = false;

// Covers threads that Thread didn't start. After State::run() its call of end() finds no queue and
// returns at once.
struct EndOfThread {
    ~EndOfThread() { OwnQueue::end(); }
};
} // namespace

std::shared_ptr<MessageQueue> OwnQueue::make() {
    // Incremented before use, so the first id is 1 and 0 stays free for "no thread".
    static std::atomic<ThreadId> last = 0;
    auto queue = std::make_shared<MessageQueue>(++last);
    std::lock_guard guard(registry().lock);
    registry().queues[queue->thread()] = queue;
    return queue;
}

void OwnQueue::adopt(std::shared_ptr<MessageQueue> queue) {
    // Constructed when a thread first passes here, which registers the destructor for the end of
    // that thread.
    static thread_local EndOfThread atEnd;
    (void)atEnd;
    ownQueue = queue.get(); // the registry owns it until the thread ends
}

void OwnQueue::end() {
    if (!ownQueue) return;
    ThreadId id = ownQueue->thread();
    ownQueue->close();
    ownQueue = nullptr;
    ended = true;
    std::shared_ptr<MessageQueue> last; // destroyed after the lock is released
    std::lock_guard guard(registry().lock);
    auto found = registry().queues.find(id);
    if (found == registry().queues.end()) return;
    last = std::move(found->second);
    registry().queues.erase(found);
}

MessageQueue& MessageQueue::current() {
    if (!ownQueue && ended) {
        // For calls while the thread's objects are being destroyed: an empty queue to which nothing is ever posted.
        static auto* nobodys = new MessageQueue(0);
        return *nobodys;
    }
    if (!ownQueue) OwnQueue::adopt(OwnQueue::make());
    return *ownQueue;
}

// The returned pointer keeps the queue alive even if its thread ends meanwhile. Null for an
// unknown or ended thread.
std::shared_ptr<MessageQueue> MessageQueue::ofThread(ThreadId id) {
    std::lock_guard guard(registry().lock);
    auto found = registry().queues.find(id);
    return found == registry().queues.end() ? nullptr : found->second;
}

ThreadId GetCurrentThreadId() { return MessageQueue::current().thread(); }
bool isMainThread() { return getpid() == gettid(); }

void setThreadPriority(ThreadPriority priority) {
    // In the order of ThreadPriority; a lower number means more processor time.
    static constexpr int niceness[] = {19, 5, 0, -5};
    setpriority(PRIO_PROCESS, id_t(gettid()), niceness[int(priority)]);
}

void Sleep(uint32_t milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

// Shared by the Thread object and the running thread, so moving the Thread doesn't disturb run().
struct Thread::State {
    std::string name;
    Work work;
    ThreadPriority priority;
    std::stop_source stop;
    std::shared_ptr<MessageQueue> queue;
    Event ended{Event::manualReset};

    void run() {
        OwnQueue::adopt(queue);
        // Linux allows 15 bytes and a terminating zero, and cutText() splits no character at that
        // limit.
        pthread_setname_np(pthread_self(), std::string(cutText(name, 15)).c_str());
        if (priority != ThreadPriority::normal) setThreadPriority(priority);
        try {
            work(stop.get_token());
        } catch (const std::exception& problem) {
            OutputDebugString("The thread " + name + " ended early: " + problem.what());
        }
        // Destroys what the work has captured on this thread, while its queue still exists and
        // before anyone waiting for the end continues.
        work = nullptr;
        OwnQueue::end();
        ended.set();
    }
};

Thread::Thread(std::string name, Work work, ThreadPriority priority)
    : state(std::make_shared<State>()) {
    state->name = std::move(name);
    state->work = std::move(work);
    state->priority = priority;
    state->queue = OwnQueue::make();
    try {
        // The thread reads the state at once, so all of it must be filled in before this line.
        thread = std::thread([running = state] { running->run(); });
    } catch (const std::system_error&) {
        // No thread was started, so run() will never set the event; without this, waiting for the
        // end would block.
        state->queue->close();
        state->ended.set();
    }
}

Thread& Thread::operator=(Thread&& other) noexcept {
    // Assigning to a std::thread that is still joinable would terminate the program.
    if (thread.joinable()) {
        askToEnd();
        join();
    }
    state = std::move(other.state);
    thread = std::move(other.thread);
    return *this;
}

Thread::~Thread() {
    askToEnd();
    join();
}

void Thread::askToEnd() {
    if (!state) return;
    // The stop comes before the wake, so that the woken thread already sees the request.
    state->stop.request_stop();
    state->queue->wake();
}

void Thread::join() {
    if (thread.joinable()) thread.join();
}

bool Thread::hasEnded(int milliseconds) const { return !state || state->ended.wait(milliseconds); }
// Like queue(), needs a Thread that has a state, not a default-constructed or moved-from one.
Event& Thread::ended() const { return state->ended; }
ThreadId Thread::id() const { return state ? state->queue->thread() : 0; }
MessageQueue& Thread::queue() const { return *state->queue; }
