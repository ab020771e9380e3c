/*
 * Runs jobs on a limited number of threads and hands them back on the thread that owns the queue.
 * add() puts a job into one of two lanes; a worker takes it, calls work() without the lock, files
 * it with finish() and wakes the owner, who calls deliver(). With Order::asBegun the results of a
 * lane leave in the order in which they were begun, otherwise as they are finished. The workers
 * share the state through a shared_ptr, so it can outlive the queue.
 */
#include "browser_core/thumbnails/work_queue.h"

#include <algorithm>
#include <system_error>

#include "platform/base/debug.h"
#include "platform/base/message_queue.h"
#include "platform/base/time.h"

namespace {
constexpr int patience = 30'000; // milliseconds for a worker to end
}

WorkQueue::WorkQueue(std::string name, size_t mostWorkers, Order order)
    : name(std::move(name))
    , mostWorkers(std::max<size_t>(mostWorkers, 1))
    , order(order) {}

// ---- on the workers ---------------------------------------------------------------------------------------------

WorkQueue::Entry WorkQueue::State::begin() {
    // Needs the lock and at least one waiting entry. The usual lane gets its turn only when the
    // urgent one is empty.
    const Lane lane = waiting[urgent].empty() ? usual : urgent;
    Entry entry = std::move(waiting[lane].front());
    waiting[lane].pop_front();
    entry.turn = nextTurn[lane]++;
    // Holds the place in the order while the worker has the job; an entry without a job is still
    // being worked on.
    begun[lane][entry.turn] = {.ticket = entry.ticket, .lane = lane, .turn = entry.turn};
    return entry;
}

void WorkQueue::State::finish(Lane lane, uint64_t turn, std::unique_ptr<Job> job) {
    const auto entry = begun[lane].find(turn); // a cancelled one may have left already
    if (entry == begun[lane].end() || entry->second.cancelled) {
        // Left for next() to free on the owner's thread instead of here on the worker.
        leftovers.push_back(std::move(job));
        return;
    }
    entry->second.job = std::move(job);
    if (inOrder) return;
    ready.push_back(std::move(entry->second));
    begun[lane].erase(entry);
}

// Its message loop may be asleep.
void WorkQueue::State::wakeOwner(std::unique_lock<std::mutex>& guard) {
    // Stays set until next() finds nothing more, so many results cost a single message.
    if (std::exchange(told, true)) return;
    guard.unlock();
    if (const auto queue = MessageQueue::ofThread(owner)) queue->postCall([] {});
    guard.lock();
}

void WorkQueue::run(State& state, std::stop_token) {
    std::unique_lock guard(state.lock);
    while (!state.stopping) {
        if (!state.canBegin()) {
            ++state.idle;
            state.changed.wait(guard, [&] { return state.stopping || state.canBegin(); });
            --state.idle;
            continue;
        }
        Entry entry = state.begin();
        guard.unlock();
        // A job that throws is still filed and delivered; otherwise an ordered lane would wait for
        // it forever.
        try {
            entry.job->work();
        } catch (const std::exception& problem) {
            OutputDebugString(problem.what());
        }
        guard.lock();
        state.finish(entry.lane, entry.turn, std::move(entry.job));
        state.wakeOwner(guard);
    }
}

// ---- on the owner's thread --------------------------------------------------------------------------------------

bool WorkQueue::start() {
    if (!state) {
        state = std::make_shared<State>();
        // The thread that first uses the queue becomes its owner and gets the messages.
        state->owner = GetCurrentThreadId();
        state->inOrder = order == Order::asBegun;
    }
    return !workers.empty() || addWorker();
}

bool WorkQueue::addWorker() {
    try {
        // The copy of the pointer keeps the state alive for as long as the worker runs.
        workers.push_back(std::make_unique<Thread>(
            name, [state = state](std::stop_token ending) { run(*state, ending); }, ThreadPriority::belowNormal));
        return true;
    } catch (const std::system_error&) {
        return false;
    }
}

WorkQueue::Ticket WorkQueue::add(std::unique_ptr<Job> job, Lane lane) {
    if (!start()) return 0;
    // Tickets start at 1, since 0 means failure.
    job->ticket = ++lastTicket;
    Entry entry{.ticket = lastTicket, .lane = lane, .job = std::move(job)};
    bool needsWorker;
    {
        std::lock_guard guard(state->lock);
        auto& waiting = state->waiting[lane];
        // The latest urgent job is begun first, whereas usual ones keep their order.
        if (lane == urgent)
            waiting.push_front(std::move(entry));
        else
            waiting.push_back(std::move(entry));
        // With two idle workers and three waiting jobs a third worker is worth starting, up to the
        // limit.
        needsWorker = state->idle < state->waiting[usual].size() + state->waiting[urgent].size();
    }
    if (needsWorker && workers.size() < mostWorkers) addWorker();
    state->changed.notify_one();
    return lastTicket;
}

// For results that need no work. They skip the lanes, and next() takes them before those of the
// workers.
WorkQueue::Ticket WorkQueue::addFinished(std::unique_ptr<Job> job) {
    start();
    job->ticket = ++lastTicket;
    std::unique_lock guard(state->lock);
    state->ready.push_back({.ticket = lastTicket, .job = std::move(job)});
    state->wakeOwner(guard);
    return lastTicket;
}

bool WorkQueue::cancel(Ticket ticket) {
    if (!state || ticket == 0) return false;
    std::unique_ptr<Job> ended; // freed outside of the lock
    std::lock_guard guard(state->lock);
    const auto matches = [&](const Entry& entry) { return entry.ticket == ticket; };
    for (auto* entries : {&state->waiting[usual], &state->waiting[urgent], &state->ready}) {
        const auto found = std::ranges::find_if(*entries, matches);
        if (found == entries->end()) continue;
        ended = std::move(found->job);
        entries->erase(found);
        return true;
    }
    for (auto& begun : state->begun)
        for (auto& [turn, entry] : begun) {
            if (!matches(entry) || entry.cancelled) continue;
            // A running job cannot be interrupted, so it is only marked and finish() sets it
            // aside. If it was finished but not yet told, it is freed here.
            entry.cancelled = true;
            ended = std::move(entry.job);
            return true;
        }
    return false;
}

void WorkQueue::pause(bool on) {
    start();
    {
        std::lock_guard guard(state->lock);
        // Pauses add up: two of them need two calls to resume.
        state->pauses += on ? 1 : -1;
    }
    state->changed.notify_all();
}

// The next one that may be told: those that were begun before it must have been.
bool WorkQueue::next(Entry& entry) {
    std::vector<std::unique_ptr<Job>> leftovers;
    std::lock_guard guard(state->lock);
    leftovers.swap(state->leftovers);
    if (!state->ready.empty()) {
        entry = std::move(state->ready.front());
        state->ready.pop_front();
        return true;
    }
    for (const Lane lane : {urgent, usual}) {
        auto& begun = state->begun[lane];
        // Stops at the first entry still being worked on. If turn 5 is done, 6 cancelled and 7
        // running, 5 is told, 6 skipped and 7 waited for.
        while (!begun.empty() && (begun.begin()->second.job || begun.begin()->second.cancelled)) {
            entry = std::move(begun.begin()->second);
            begun.erase(begun.begin());
            if (entry.job) return true;
        }
    }
    // Cleared under the same lock that found nothing, so the next result is sure to wake the
    // owner.
    state->told = false;
    return false;
}

void WorkQueue::deliver(uint64_t deadline) {
    Entry entry;
    // The time is checked between jobs, and 0 means no limit. If it runs out, no new message comes
    // for the rest and the owner must call again. The state is tested each time because a delivery
    // may stop the queue.
    while (state && (deadline == 0 || GetTickCount64() <= deadline) && next(entry)) {
        entry.job->deliver();
        entry.job.reset();
    }
}

void WorkQueue::askToStop() {
    if (!state) return;
    {
        std::lock_guard guard(state->lock);
        state->stopping = true;
    }
    state->changed.notify_all();
}

bool WorkQueue::stop() {
    if (!state) return true;
    askToStop();
    // Taken away first, so that calls served during the wait below find the queue already stopped.
    const auto stopped = std::exchange(state, nullptr);
    bool ended = true;
    for (auto& worker : std::exchange(workers, {})) {
        // Component calls to this thread are served meanwhile: a drawing may need one to finish.
        if (MessageQueue::current().waitServingCalls(worker->ended(), patience)) continue;
        (void)worker.release();
        // A worker that has not ended after 30 seconds is left running with its Thread object, and
        // the caller is told by the result.
        ended = false;
        new std::shared_ptr<State>(stopped); // never freed under the worker's feet
    }
    // Collected under the lock but told without it, so that drop() may use the queue.
    std::deque<Entry> dropped;
    {
        std::lock_guard guard(stopped->lock);
        for (const Lane lane : {urgent, usual})
            std::ranges::move(std::exchange(stopped->waiting[lane], {}), std::back_inserter(dropped));
    }
    for (Entry& entry : dropped)
        entry.job->drop();
    return ended;
}
