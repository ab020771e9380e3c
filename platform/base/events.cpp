/*
 * Signals between threads, and locks and memory shared between processes. Event and NamedMutex
 * keep their state in shared objects guarded by a mutex of their own. Processes are kept apart by
 * flock() on files, which the system releases when a process dies. SharedMemory::open() uses a
 * NamedMutex to let one process at a time decide whether a block is new.
 */
#include "platform/base/events.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <map>
#include <thread>

#include "platform/base/event_state.h"
#include "platform/base/file_attributes.h"
#include "platform/base/message_queue.h"
#include "platform/base/path.h"

Event::Event(Kind kind, bool signalled)
    : state(std::make_shared<State>()) {
    state->manual = kind == manualReset;
    state->signalled = signalled;
}

Event::~Event() = default;

void Event::set() {
    auto kept = state; // a waiting thread may destroy the event as soon as it is signalled
    std::lock_guard guard(kept->lock);
    kept->signalled = true;
    kept->changed.notify_all();
    // The lock is still held here, so an EventWaiter can't remove its queue during the loop. A
    // queue must therefore stay alive until its waiters are gone.
    for (MessageQueue* queue : kept->queues)
        queue->notify();
}

void Event::reset() {
    std::lock_guard guard(state->lock);
    state->signalled = false;
}

bool Event::wait(int milliseconds) {
    std::unique_lock guard(state->lock);
    auto signalled = [this] { return state->signalled; };
    if (milliseconds < 0)
        state->changed.wait(guard, signalled);
    else if (milliseconds > 0) // with a limit of 0, even wait_for() would give up the processor
        state->changed.wait_for(guard, std::chrono::milliseconds(milliseconds), signalled);
    // After a timeout the flag is still false, so this returns false. Otherwise an autoReset event
    // is cleared under the same lock, and a second waiter can't take the same signal.
    return state->takeLocked();
}

EventWaiter::EventWaiter(std::shared_ptr<Event::State> waitedFor, MessageQueue* queue)
    : event(std::move(waitedFor))
    , queue(queue) {
    std::lock_guard guard(event->lock);
    event->queues.push_back(queue);
}

EventWaiter::~EventWaiter() {
    // A waiter that was moved from has no event and nothing to remove.
    if (!event) return;
    std::lock_guard guard(event->lock);
    // Only one entry: nested waits may have added the queue twice.
    event->queues.erase(std::ranges::find(event->queues, queue));
}

namespace {
// "test/mutex" with ".lock" becomes test_mutex.lock in the cache folder, while "/a/b" becomes
// /a/b.lock.
std::string lockedFile(std::string_view name, const char* extension) {
    std::string file(name);
    if (path::isAbsolute(name)) return file + extension;
    std::ranges::replace(file, '/', '_');
    return path::join(cacheFolder(), file + extension);
}
} // namespace

// Two locks in one: holder and depth keep the threads of this process apart, and the file keeps
// processes apart. Both are needed, because the threads share one descriptor, for which flock()
// succeeds again at once.
struct NamedMutex::State {
    std::mutex lock;
    std::condition_variable freed;
    std::thread::id holder; // of this process
    int depth = 0;
    std::string file;
    int descriptor = -1;

    ~State() {
        if (descriptor >= 0) close(descriptor);
    }
    // A lock on the file, since the system releases it however the process ends.
    bool lockFile(std::chrono::steady_clock::time_point end, bool endless) {
        // Opened by the first lock and kept until the state is destroyed. O_CLOEXEC keeps programs
        // started meanwhile from inheriting the descriptor and, with it, the lock.
        if (descriptor < 0) descriptor = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        if (descriptor < 0) return false;
        // Without a limit, the system does the waiting. With one, the lock is tried every 2 ms,
        // and at least once even if the time is already over.
        while (flock(descriptor, endless ? LOCK_EX : LOCK_EX | LOCK_NB) != 0) {
            if (errno != EINTR && errno != EWOULDBLOCK) return false;
            if (!endless && std::chrono::steady_clock::now() >= end) return false;
            if (!endless) std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        return true;
    }
    void release() {
        std::lock_guard guard(lock);
        if (--depth > 0) return;
        holder = {};
        freed.notify_one();
    }
};

NamedMutex::NamedMutex(std::string_view name) {
    static std::mutex lock;
    // The map is never deleted, so it can still be used while the process exits. Its weak pointers
    // let a state, and its descriptor, go with the last NamedMutex of that name.
    static auto* all = new std::map<std::string, std::weak_ptr<State>, std::less<>>;
    std::lock_guard guard(lock);
    std::weak_ptr<State>& shared = (*all)[std::string(name)];
    state = shared.lock();
    if (state) return;
    shared = state = std::make_shared<State>();
    state->file = lockedFile(name, ".lock");
}

NamedMutex::~NamedMutex() = default;

bool NamedMutex::lock(int milliseconds) {
    auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(std::max(0, milliseconds));
    {
        std::unique_lock guard(state->lock);
        auto isFree = [this] { return state->depth == 0 || state->holder == std::this_thread::get_id(); };
        if (milliseconds < 0)
            state->freed.wait(guard, isFree);
        else if (!state->freed.wait_until(guard, end, isFree))
            return false;
        state->holder = std::this_thread::get_id();
        // A nested lock already has the file. For the first one, the inner lock is given up before
        // waiting for the file; other threads are kept out by the depth of 1 meanwhile.
        if (++state->depth > 1) return true;
    }
    if (state->lockFile(end, milliseconds < 0)) return true;
    state->release();
    return false;
}

void NamedMutex::unlock() {
    // The file must be unlocked first. After release(), another thread could already have taken
    // the mutex, and this call would take the file lock from it. Only the holder may call this.
    if (state->depth == 1) flock(state->descriptor, LOCK_UN);
    state->release();
}

Result<SharedMemory> SharedMemory::open(std::string_view name, size_t size) {
    // Covers the time between trying the exclusive lock and holding the shared one, so that two
    // processes can't both take the block for new or clear it under each other.
    NamedMutex opening(std::string(name) + ".opening");
    if (!opening.lock(5000)) return Error{ETIMEDOUT, "Shared memory is held by another program"};
    struct Unlock {
        NamedMutex& held;
        ~Unlock() { held.unlock(); }
    } unlock{opening};

    std::string file = lockedFile(name, ".shared");
    int descriptor = ::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (descriptor < 0) return systemError("open", file, errno);
    SharedMemory memory;
    // From here on the destructor closes the descriptor, also on the error returns below.
    memory.descriptor = descriptor;
    // Every process that maps the file holds a shared lock. An exclusive one succeeds only if no process uses it any
    // more.
    memory.created = flock(descriptor, LOCK_EX | LOCK_NB) == 0;
    // A new block is cut to nothing first, so that growing it fills it with zeros. An existing one
    // may only grow: with 100 bytes in the file, a request for 200 extends it and one for 50
    // leaves it alone.
    bool sized = (!memory.created || ftruncate(descriptor, 0) == 0) &&
                 (lseek(descriptor, 0, SEEK_END) >= off_t(size) || ftruncate(descriptor, off_t(size)) == 0);
    if (!sized || flock(descriptor, LOCK_SH) != 0) return systemError("make", file, errno);
    void* start = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, descriptor, 0);
    if (start == MAP_FAILED) return systemError("map", file, errno);
    memory.start = start;
    memory.length = size;
    return memory;
}

SharedMemory::SharedMemory(SharedMemory&& other) noexcept { *this = std::move(other); }

// The other object receives the old contents of this one and frees them in its destructor.
SharedMemory& SharedMemory::operator=(SharedMemory&& other) noexcept {
    std::swap(start, other.start);
    std::swap(length, other.length);
    std::swap(created, other.created);
    std::swap(descriptor, other.descriptor);
    return *this;
}

SharedMemory::~SharedMemory() {
    if (start) munmap(start, length);
    // This also gives up the shared lock, by which the next open() can tell whether the block is
    // still in use.
    if (descriptor >= 0) close(descriptor);
}
