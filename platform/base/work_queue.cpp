#include "platform/base/work_queue.h"

#include <pthread.h>

#include <algorithm>
#include <condition_variable>
#include <ctime>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <set>

#include "platform/base/debug.h"
#include "platform/base/memory_block.h"
#include "platform/base/message_queue.h"
#include "platform/base/silent_disks.h"
#include "platform/base/time.h"

namespace {
constexpr uint64_t patience = 30'000; // milliseconds that stop() gives the workers to end
// Milliseconds without processor time after which a worker counts as hanging, if a disk is silent.
constexpr uint64_t hangingTime = 1000;
constexpr std::chrono::seconds restTime{1};
using OwnedJob = std::unique_ptr<Job>;

void deliverOne(Job& job) {
    try {
        job.deliver();
    } catch (const std::exception& problem) { // there may be more results to deliver
        OutputDebugString(problem.what());
    }
}
} // namespace

struct WorkQueue::State : std::enable_shared_from_this<State> {
    std::mutex lock;
    std::condition_variable changed, urgentCame;

    std::deque<OwnedJob> urgent, unseen, usual; // find() hasn't run yet for those in `unseen`
    std::set<Ticket> loose;                     // tickets of loose jobs that are waiting or running
    std::map<Ticket, Job*> running;             // without cancelled ones
    // Jobs to be delivered in order, from add() to delivery; null while they aren't done.
    std::map<Ticket, OwnedJob> inOrder;
    std::map<Ticket, OwnedJob> ready; // jobs that can be delivered at once
    std::vector<OwnedJob> leftovers;  // jobs that were cancelled while running, to be destroyed

    size_t idle = 0;
    bool hasUrgentWorker = false, isUrgentWorkerIdle = false;
    int pauses = 0;
    bool stopping = false, told = false;
    bool isUntidy = false; // jobs have freed memory that could be returned to the system
    ThreadId owner = 0;
    Delivery delivery = Delivery::inLoops;
    std::vector<clockid_t> clocks; // the processor time of each worker

    void noteClock();
    int64_t workTime();
    bool waitFor(const Thread& worker, uint64_t end);
    size_t waiting() const { return urgent.size() + unseen.size() + usual.size(); }
    bool canBegin() const { return pauses <= 0 && waiting() > 0; }
    bool canBeginUrgent() const { return pauses <= 0 && !urgent.empty(); }
    void runOne(std::unique_lock<std::mutex>& guard);
    void finish(OwnedJob job, bool atOnce);
    void wakeOwner(std::unique_lock<std::mutex>& guard);
    std::map<Ticket, OwnedJob>* deliverable();
    OwnedJob next();
    void serve();
    OwnedJob takeWaiting(Ticket ticket);
    void rest(std::unique_lock<std::mutex>& guard, std::condition_variable& call,
              const std::function<bool()>& isCalled);
};

// ---- on the workers ---------------------------------------------------------------------------------------------

void WorkQueue::State::runOne(std::unique_lock<std::mutex>& guard) {
    auto& from = !urgent.empty() ? urgent : !unseen.empty() ? unseen : usual;
    const bool isUrgent = &from == &urgent, isUnseen = &from == &unseen;
    OwnedJob job = std::move(from.front());
    from.pop_front();
    running[job->ticket] = job.get();
    isUntidy = isUntidy || !isUnseen;
    guard.unlock();
    bool isDone = !isUnseen;
    try {
        if (isUnseen)
            isDone = job->find();
        else
            job->work();
    } catch (const std::exception& problem) {
        OutputDebugString(problem.what());
    }
    guard.lock();
    if (!running.erase(job->ticket)) {
        leftovers.push_back(std::move(job));
    } else if (isDone) {
        finish(std::move(job), isUrgent || isUnseen);
    } else {
        const auto isLater = [](const OwnedJob& a, const OwnedJob& b) { return a->ticket < b->ticket; };
        usual.insert(std::upper_bound(usual.begin(), usual.end(), job, isLater), std::move(job));
        changed.notify_one();
        return;
    }
    wakeOwner(guard);
}

void WorkQueue::State::finish(OwnedJob job, bool atOnce) {
    const Ticket ticket = job->ticket;
    if (loose.erase(ticket) || atOnce) {
        inOrder.erase(ticket);
        ready[ticket] = std::move(job);
    } else {
        inOrder[ticket] = std::move(job);
    }
}

// The owner's message loop may be asleep.
void WorkQueue::State::wakeOwner(std::unique_lock<std::mutex>& guard) {
    if (std::exchange(told, true)) return;
    guard.unlock();
    if (const auto queue = MessageQueue::ofThread(owner))
        queue->postCall([self = weak_from_this()] {
            if (const auto state = self.lock(); state && state->delivery == Delivery::inLoops) state->serve();
        });
    guard.lock();
}

void WorkQueue::State::rest(std::unique_lock<std::mutex>& guard, std::condition_variable& call,
                            const std::function<bool()>& isCalled) {
    if (call.wait_for(guard, restTime, isCalled)) return;
    if (running.empty() && std::exchange(isUntidy, false)) {
        guard.unlock();
        releaseFreeMemory();
        guard.lock();
    }
    call.wait(guard, isCalled);
}

void WorkQueue::State::noteClock() {
    clockid_t own;
    if (pthread_getcpuclockid(pthread_self(), &own) != 0) return;
    std::lock_guard guard(lock);
    clocks.push_back(own);
}

void WorkQueue::run(State& state) {
    state.noteClock();
    std::unique_lock guard(state.lock);
    while (!state.stopping) {
        if (state.canBegin()) {
            state.runOne(guard);
            continue;
        }
        ++state.idle;
        state.rest(guard, state.changed, [&] { return state.stopping || state.canBegin(); });
        --state.idle;
    }
}

void WorkQueue::runUrgent(State& state) {
    state.noteClock();
    std::unique_lock guard(state.lock);
    while (!state.stopping) {
        if (state.canBeginUrgent()) {
            state.runOne(guard);
            continue;
        }
        state.isUrgentWorkerIdle = true;
        state.rest(guard, state.urgentCame, [&] { return state.stopping || state.canBeginUrgent(); });
        state.isUrgentWorkerIdle = false;
    }
}

// ---- on the owner's thread --------------------------------------------------------------------------------------

WorkQueue::WorkQueue(std::string name, size_t mostWorkers, Delivery delivery)
    : name(std::move(name))
    , mostWorkers(std::max<size_t>(mostWorkers, 1))
    , delivery(delivery) {}

bool WorkQueue::start() {
    if (!state) {
        state = std::make_shared<State>();
        state->owner = GetCurrentThreadId();
        state->delivery = delivery;
    }
    return !workers.empty() || addWorker(run, ThreadPriority::belowNormal);
}

bool WorkQueue::addWorker(void (*loop)(State&), ThreadPriority priority) {
    auto worker = std::make_unique<Thread>(
        name, [state = state, loop](std::stop_token) { loop(*state); }, priority);
    if (!*worker) return false;
    workers.push_back(std::move(worker));
    return true;
}

WorkQueue::Ticket WorkQueue::add(std::unique_ptr<Job> job, Lane lane) {
    if (!start()) return 0;
    if (lane == Lane::urgent && !state->hasUrgentWorker)
        state->hasUrgentWorker = addWorker(runUrgent, ThreadPriority::normal);
    const Ticket ticket = job->ticket = ++lastTicket;
    bool needsWorker, canBegin;
    {
        std::lock_guard guard(state->lock);
        switch (lane) {
        case Lane::urgent:
            state->urgent.push_front(std::move(job));
            // The worker may have gone back to sleep since the last call, if others took its job.
            state->urgentCame.notify_one();
            if (!std::exchange(state->isUrgentWorkerIdle, false)) break;
            return ticket;
        case Lane::loose:
            state->loose.insert(ticket);
            state->usual.push_back(std::move(job));
            break;
        case Lane::usual: state->inOrder[ticket]; state->unseen.push_back(std::move(job));
        }
        needsWorker = state->idle < state->waiting();
        canBegin = state->canBegin();
    }
    if (needsWorker && workers.size() < mostWorkers + state->hasUrgentWorker)
        addWorker(run, ThreadPriority::belowNormal);
    if (canBegin) state->changed.notify_one();
    return ticket;
}

WorkQueue::Ticket WorkQueue::addFinished(std::unique_ptr<Job> job) {
    start();
    const Ticket ticket = job->ticket = ++lastTicket;
    std::unique_lock guard(state->lock);
    state->ready[ticket] = std::move(job);
    state->wakeOwner(guard);
    return ticket;
}

OwnedJob WorkQueue::State::takeWaiting(Ticket ticket) {
    for (auto* jobs : {&urgent, &unseen, &usual}) {
        const auto found = std::ranges::find(*jobs, ticket, [](const OwnedJob& job) { return job->ticket; });
        if (found == jobs->end()) continue;
        OwnedJob job = std::move(*found);
        jobs->erase(found);
        return job;
    }
    return nullptr;
}

bool WorkQueue::cancel(Ticket ticket) {
    if (!state || ticket == 0) return false;
    OwnedJob ended; // destroyed after the lock is released
    std::unique_lock guard(state->lock);
    const auto running = state->running.extract(ticket);
    if (running)
        running.mapped()->cancellation.request_stop();
    else
        ended = state->takeWaiting(ticket);
    for (auto* jobs : {&state->ready, &state->inOrder})
        if (const auto found = jobs->find(ticket); found != jobs->end()) {
            if (found->second) ended = std::move(found->second);
            jobs->erase(found);
        }
    state->loose.erase(ticket);
    if (state->deliverable()) state->wakeOwner(guard); // results of later jobs have waited for this one
    return running || ended;
}

void WorkQueue::pause(bool on) {
    start();
    bool canBegin;
    {
        std::lock_guard guard(state->lock);
        state->pauses += on ? 1 : -1;
        canBegin = state->canBegin();
    }
    if (!canBegin) return;
    state->changed.notify_all();
    state->urgentCame.notify_all();
}

std::map<WorkQueue::Ticket, OwnedJob>* WorkQueue::State::deliverable() {
    for (auto* jobs : {&ready, &inOrder})
        if (!jobs->empty() && jobs->begin()->second) return jobs;
    return nullptr;
}

OwnedJob WorkQueue::State::next() {
    std::vector<OwnedJob> freed;
    std::lock_guard guard(lock);
    freed.swap(leftovers);
    auto* const jobs = deliverable();
    if (!jobs) {
        told = false;
        return nullptr;
    }
    OwnedJob job = std::move(jobs->begin()->second);
    jobs->erase(jobs->begin());
    return job;
}

// Delivers one result per call, since the result may open a dialog, whose message loop then delivers the others.
void WorkQueue::State::serve() {
    const OwnedJob job = stopping ? nullptr : next();
    if (!job) return;
    {
        std::unique_lock guard(lock);
        told = false;
        if (deliverable() || !leftovers.empty()) wakeOwner(guard);
    }
    deliverOne(*job);
}

void WorkQueue::deliver(uint64_t deadline) {
    while (state && (deadline == 0 || GetTickCount64() <= deadline)) {
        const OwnedJob job = state->next();
        if (!job) return;
        deliverOne(*job);
    }
}

void WorkQueue::askToStop() {
    if (!state) return;
    {
        std::lock_guard guard(state->lock);
        state->stopping = true;
        for (const auto& [ticket, job] : state->running)
            job->cancellation.request_stop();
    }
    state->changed.notify_all();
    state->urgentCame.notify_all();
}

// The processor time of all running workers, in nanoseconds.
int64_t WorkQueue::State::workTime() {
    std::lock_guard guard(lock);
    int64_t sum = 0;
    for (const clockid_t clock : clocks)
        if (timespec time; clock_gettime(clock, &time) == 0) sum += time.tv_sec * 1'000'000'000 + time.tv_nsec;
    return sum;
}

// Waits for a worker until `end` (in ticks). If a disk is silent, workers without progress count as hanging on it;
// others get the time, since they may be saving something.
bool WorkQueue::State::waitFor(const Thread& worker, uint64_t end) {
    int64_t worked = workTime();
    uint64_t now = GetTickCount64(), lastWork = now;
    do {
        // Handles component calls to this thread meanwhile: a job that draws may need one to finish.
        if (MessageQueue::current().waitServingCalls(worker.ended(), 50)) return true;
        now = GetTickCount64();
        if (std::exchange(worked, workTime()) != worked) lastWork = now;
    } while (now < end && (silentDisks == 0 || now < lastWork + hangingTime));
    return false;
}

// A worker that hangs keeps all data that it may still access, until the program ends.
void WorkQueue::leaveBehind(std::unique_ptr<Thread> worker, std::shared_ptr<State> state) {
    static std::mutex lock;
    static auto& left = *new std::vector<std::pair<std::unique_ptr<Thread>, std::shared_ptr<State>>>;
    std::lock_guard guard(lock);
    left.emplace_back(std::move(worker), std::move(state));
}

bool WorkQueue::stop() {
    if (!state) return true;
    askToStop();
    const auto stopped = std::exchange(state, nullptr);
    bool ended = true;
    uint64_t end = GetTickCount64() + patience;
    for (auto& worker : std::exchange(workers, {})) {
        if (stopped->waitFor(*worker, end)) continue;
        end = 0; // the other workers have had the same time already
        leaveBehind(std::move(worker), stopped);
        ended = false;
    }
    std::vector<OwnedJob> dropped;
    {
        std::lock_guard guard(stopped->lock);
        for (auto* jobs : {&stopped->urgent, &stopped->unseen, &stopped->usual})
            std::ranges::move(std::exchange(*jobs, {}), std::back_inserter(dropped));
    }
    for (const OwnedJob& job : dropped)
        job->drop();
    return ended;
}

// ---- as long as the program -------------------------------------------------------------------------------------

namespace {
std::vector<WorkQueue*>& lastingOnes() {
    static auto* const queues = new std::vector<WorkQueue*>;
    return *queues;
}
} // namespace

WorkQueue& WorkQueue::lasting(std::string name, size_t mostWorkers) {
    return *lastingOnes().emplace_back(new WorkQueue(std::move(name), mostWorkers));
}

WorkQueue& WorkQueue::shared() {
    static WorkQueue& queue = lasting("requests", 8);
    return queue;
}

void WorkQueue::stopLasting() {
    for (WorkQueue* queue : lastingOnes())
        queue->askToStop();
    for (WorkQueue* queue : lastingOnes())
        queue->stop();
}
