/*
 * Any thread puts messages and calls into the queue under its mutex, and the owning thread takes
 * them out. Both kinds share one counter of arrival order, so an unfiltered peek() or get() can
 * run older calls before it hands out a message. Calls, sources and the host's wait() and poll()
 * run without the mutex, because they may post or start a nested loop. Before it blocks, a wait
 * reads the arrival count, then checks what is ready, and blocks only if the count is still the
 * same.
 */
#include "platform/base/message_queue.h"

#include <algorithm>
#include <chrono>
#include <limits>
#include <map>

#include "platform/base/debug.h"
#include "platform/base/event_state.h"
#include "platform/base/thread_queue.h"
#include "platform/base/time.h"

namespace {
// While this is null, a filter for a window matches that window alone, not its children.
bool (*isChildWindow)(HWND parent, HWND window) = nullptr;
constexpr uint64_t allOfThem = std::numeric_limits<uint64_t>::max();

using Clock = std::chrono::steady_clock;

// The rest of a time limit.
class Deadline {
public:
    explicit Deadline(int milliseconds)
        : endless(milliseconds < 0)
        , end(Clock::now() + std::chrono::milliseconds(endless ? 0 : milliseconds)) {}
    int left() const {
        if (endless) return waitForever;
        // Rounded up: with 0.3 ms left this gives 1, so a wait doesn't end early or spin with a
        // limit of 0.
        auto rest = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()).count();
        return int(std::max<int64_t>(0, rest));
    }

private:
    bool endless;
    Clock::time_point end;
};
} // namespace

void setIsChildWindow(bool (*isChild)(HWND parent, HWND window)) { isChildWindow = isChild; }

bool MessageFilter::matches(const MSG& message) const {
    // The range also applies to threadOnly filters, and both ends belong to it: 0x100 to 0x109
    // takes 0x109.
    if ((first || last) && (message.message < first || message.message > last)) return false;
    if (threadOnly) return !message.hwnd;
    if (!window || window == message.hwnd) return true;
    return isChildWindow && message.hwnd && isChildWindow(window, message.hwnd);
}

// Shared by the queue and a waiting sender, so the sender can still read the result after the
// queue has dropped its entry.
struct MessageQueue::PendingCall {
    Call function;
    std::optional<Event> finished; // only for calls whose sender waits
    bool ran = false;

    // Exceptions end here, so they can't break the message loop that happens to run the call. The
    // sender learns of them because ran stays false.
    void run() {
        try {
            function();
            ran = true;
        } catch (const std::exception& problem) {
            OutputDebugString(std::string("A call between threads failed: ") + problem.what());
        } catch (...) {
            OutputDebugString("A call between threads failed");
        }
        function = nullptr; // destroys what the function has captured on the thread that ran it
        // Comes last: from here on the sender may continue, and by then the captured objects are
        // gone and ran has its final value.
        if (finished) finished->set();
    }
};

MessageQueue::MessageQueue(ThreadId owner)
    : owner(owner) {}
MessageQueue::~MessageQueue() { close(); }

bool MessageQueue::post(const MSG& message) {
    std::lock_guard guard(lock);
    if (closed) return false;
    messages.push_back({message, nextOrder++});
    if (message.time == 0) messages.back().message.time = GetTickCount();
    notifyLocked();
    return true;
}

bool MessageQueue::post(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return post(MSG{window, message, wParam, lParam});
}

bool MessageQueue::add(std::shared_ptr<PendingCall> call) {
    std::lock_guard guard(lock);
    if (closed) return false;
    calls.push_back({std::move(call), nextOrder++});
    notifyLocked();
    return true;
}

bool MessageQueue::postCall(Call call) {
    auto pending = std::make_shared<PendingCall>();
    pending->function = std::move(call);
    return add(std::move(pending));
}

bool MessageQueue::sendCall(Call call) {
    auto pending = std::make_shared<PendingCall>();
    pending->function = std::move(call);
    // Waiting here would block the one thread that could run the call.
    if (GetCurrentThreadId() == owner) {
        pending->run();
        return pending->ran;
    }
    // Must exist before add(), since the queue's thread may run the call at once and looks for it.
    pending->finished.emplace(Event::manualReset);
    if (!add(pending)) return false;
    // Waits in the sender's own queue and serves its calls, so two threads that send to each other
    // at the same time don't block each other forever.
    current().waitServingCalls(*pending->finished);
    return pending->ran;
}

void MessageQueue::postQuit(int exitCode) {
    std::lock_guard guard(lock);
    // A flag instead of a queue entry, so messages posted later still come before the quit. A
    // second call replaces the exit code.
    quitPosted = true;
    quitCode = exitCode;
    notifyLocked();
}

void MessageQueue::wake() {
    std::lock_guard guard(lock);
    wakeRequested = true;
    notifyLocked();
}

void MessageQueue::notify() {
    std::lock_guard guard(lock);
    notifyLocked();
}

// The caller holds the lock. The host's wake() is called under it as well, so it must not call
// back into this queue.
void MessageQueue::notifyLocked() {
    ++arrivals;
    changed.notify_all();
    if (host && blocked > 0) host->wake();
}

void MessageQueue::close() {
    std::deque<PostedCall> abandoned;
    {
        std::lock_guard guard(lock);
        closed = true;
        messages.clear();
        // Moved out so that the functions are destroyed after the lock is released: destructors of
        // captured objects may use this queue, and the mutex can't be locked twice.
        abandoned.swap(calls);
    }
    // These calls never ran, so sendCall() returns false to their senders.
    for (const PostedCall& posted : abandoned)
        if (posted.call->finished) posted.call->finished->set();
}

std::shared_ptr<MessageQueue::PendingCall> MessageQueue::takeCall(uint64_t before) {
    std::lock_guard guard(lock);
    if (calls.empty() || calls.front().order >= before) return nullptr;
    auto call = std::move(calls.front().call);
    calls.pop_front();
    ++callsTaken;
    return call;
}

// The limit ends the loop even if calls post further calls: with the limit 8 it runs those up to
// 7, and a new one gets 8 or more. The lock is free while a call runs.
size_t MessageQueue::serveCallsBefore(uint64_t order) {
    size_t served = 0;
    for (; auto call = takeCall(order); ++served)
        call->run();
    return served;
}

bool MessageQueue::hasCalls() const {
    std::lock_guard guard(lock);
    return !calls.empty();
}

size_t MessageQueue::serveCalls() {
    uint64_t now;
    {
        std::lock_guard guard(lock);
        now = nextOrder; // calls that are posted while others run wait for the next round
    }
    return serveCallsBefore(now);
}

uint64_t MessageQueue::firstPosted() const {
    std::lock_guard guard(lock);
    // Without messages, the next number lets all calls through that have arrived so far.
    return messages.empty() ? nextOrder : messages.front().order;
}

bool MessageQueue::takePosted(MSG& message, const MessageFilter& filter, bool remove) {
    std::lock_guard guard(lock);
    bool callFirst = !calls.empty() && (messages.empty() || calls.front().order < messages.front().order);
    // With call 3 before message 4, an unfiltered caller gets false and must run the call first. A
    // filtered caller takes its message past waiting calls.
    if (callFirst && filter.all()) return false;
    auto found = std::ranges::find_if(messages, [&](const Posted& posted) { return filter.matches(posted.message); });
    if (found == messages.end()) return false;
    message = found->message;
    if (remove) messages.erase(found);
    return true;
}

bool MessageQueue::takeQuit(MSG& message, bool remove) {
    std::lock_guard guard(lock);
    if (!quitPosted) return false;
    // The filter isn't consulted, so a quit also ends loops that wait for certain messages only.
    message = MSG{nullptr, WM_QUIT, WPARAM(quitCode), 0, GetTickCount()};
    if (remove) quitPosted = false;
    return true;
}

// The list of sources may change while takeMessage() runs.
bool MessageQueue::takeFromSources(MSG& message, const MessageFilter& filter, bool remove) {
    // Uses an index because next() may add or remove sources, which would invalidate an iterator.
    for (size_t i = 0; i < sources.size(); ++i)
        if (sources[i]->next(filter, remove, message)) return true;
    return false;
}

bool MessageQueue::peek(MSG& message, const MessageFilter& filter, bool remove) {
    if (takePosted(message, filter, remove)) return true;
    if (filter.all() && serveCallsBefore(firstPosted()) > 0 && takePosted(message, filter, remove)) return true;
    if (host) {
        host->poll();
        if (takePosted(message, filter, remove)) return true;
    }
    // Quit comes before the sources, so pending paints and timers don't delay it.
    return takeQuit(message, remove) || takeFromSources(message, filter, remove);
}

// Calls may also be run by peek(), here or in nested message loops, so count them.
bool MessageQueue::get(MSG& message, const MessageFilter& filter) {
    for (const uint64_t callsBefore = callsTaken;;) {
        if (takePosted(message, filter, true)) return message.message != WM_QUIT;
        // Read before the checks below: whatever arrives during them changes the count and
        // prevents the block.
        uint64_t seen = arrivalsSoFar();
        if (filter.all()) serveCallsBefore(firstPosted());
        // Compares with the count at entry, so calls that ran inside the host's wait or in peek()
        // also lead to the empty message.
        if (filter.all() && callsTaken != callsBefore) {
            message = MSG{};
            return true;
        }
        if (peek(message, filter)) return message.message != WM_QUIT;
        blockUnlessArrived(seen, timeUntilSource(waitForever));
    }
}

// Just looks: it runs no calls, doesn't poll the host and doesn't report a posted quit.
bool MessageQueue::hasMessage(const MessageFilter& filter) {
    MSG ignored;
    return takePosted(ignored, filter, false) || takeFromSources(ignored, filter, false);
}

void MessageQueue::removeMessages(const MessageFilter& filter) {
    std::lock_guard guard(lock);
    std::erase_if(messages, [&](const Posted& posted) { return filter.matches(posted.message); });
}

void MessageQueue::addSource(MessageSource* source) { sources.push_back(source); }
void MessageQueue::removeSource(MessageSource* source) { std::erase(sources, source); }

void MessageQueue::setHost(WaitHost* newHost) {
    std::lock_guard guard(lock);
    host = newHost;
}

uint64_t MessageQueue::arrivalsSoFar() const {
    std::lock_guard guard(lock);
    return arrivals;
}

// Negative times mean no limit. With atMost 50 and sources that answer -1 and 20 the result is 20;
// with atMost -1 it is 20, too.
int MessageQueue::timeUntilSource(int atMost) {
    for (MessageSource* source : sources) {
        int time = source->timeUntilNext();
        if (time >= 0 && (atMost < 0 || time < atMost)) atMost = time;
    }
    return atMost;
}

bool MessageQueue::somethingReady() {
    {
        std::lock_guard guard(lock);
        if (!messages.empty() || !calls.empty() || quitPosted) return true;
    }
    return timeUntilSource(waitForever) == 0;
}

// May return for no visible reason, so callers check again in a loop.
void MessageQueue::blockUnlessArrived(uint64_t seen, int milliseconds) {
    std::unique_lock guard(lock);
    if (arrivals != seen) return;
    if (host) {
        ++blocked;
        // Handlers in the host's loop may post to this queue, which needs the lock. A wake() that
        // comes before wait() has started makes that wait return at once.
        guard.unlock();
        host->wait(milliseconds);
        guard.lock();
        --blocked;
    } else if (milliseconds < 0) {
        changed.wait(guard, [&] { return arrivals != seen; });
    } else {
        changed.wait_for(guard, std::chrono::milliseconds(milliseconds), [&] { return arrivals != seen; });
    }
}

MessageQueue::Waited MessageQueue::waitFor(For what, int milliseconds, std::span<Event* const> events) {
    std::vector<EventWaiter> registered;
    registered.reserve(events.size());
    // The waiters live until this function returns, so they cover all checks and blocks below.
    for (Event* event : events)
        registered.emplace_back(event->state, this);

    Deadline deadline(milliseconds);
    for (bool polled = false;; polled = true) {
        uint64_t seen = arrivalsSoFar();
        for (size_t i = 0; i < events.size(); ++i)
            if (events[i]->state->take()) return {WaitResult::event, i};
        if (what == For::everything ? somethingReady() : hasCalls()) return {WaitResult::message};
        if (what != For::calls) {
            std::lock_guard guard(lock);
            // Calls that are served during waitServingCalls() leave the request alone, so that an
            // outer wait() still reports it.
            if (std::exchange(wakeRequested, false)) return {WaitResult::woken};
        }
        int left = deadline.left();
        // With a host, even a limit of 0 gets one round through host->wait(0), so that arrived
        // input can become messages. The second round then reports the timeout.
        if (left == 0 && (polled || !host)) return {WaitResult::timeout};
        // A source that is due in 20 ms shortens a wait of 50 ms; the next round finds it ready.
        blockUnlessArrived(seen, what == For::everything ? timeUntilSource(left) : left);
    }
}

MessageQueue::Waited MessageQueue::wait(int milliseconds, std::span<Event* const> events) {
    return waitFor(For::everything, milliseconds, events);
}

bool MessageQueue::waitServingCalls(Event& event, int milliseconds) {
    // One deadline for all rounds, so served calls don't restart the time limit.
    Deadline deadline(milliseconds);
    Event* const events[] = {&event};
    for (;;) {
        Waited waited = waitFor(For::calls, deadline.left(), events);
        if (waited.result == WaitResult::event) return true;
        if (waited.result == WaitResult::timeout) return false;
        // Takes a single call and then looks at the event again, so a long row of calls doesn't
        // delay the return.
        if (auto call = takeCall(allOfThem)) call->run();
    }
}

bool MessageQueue::waitForCalls(int milliseconds) {
    // The calls stay in the queue; the caller runs them with serveCalls().
    return waitFor(For::callsOrWake, milliseconds, {}).result != WaitResult::timeout;
}
