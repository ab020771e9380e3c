// Runs jobs on worker threads and delivers their results on the owner's thread. Workers are started when needed, up to
// the given number, and stay until stop().
//
// Each job is destroyed exactly once, on the owner's thread: after it was delivered, dropped or cancelled.
//
//     queue.add(jobOf([path](std::stop_token stop) { return readHeader(path, stop); },
//                     [this](Result<Header> header) { show(header); }));
//
// If only the result of the latest request matters, use LatestRequest (latest_request.h).
#pragma once

#include <exception>
#include <memory>
#include <optional>
#include <stop_token>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/thread.h"

#pragma GCC visibility push(default)

class Job {
public:
    virtual ~Job() = default;
    uint64_t ticket = 0;           // assigned by the queue
    std::stop_source cancellation; // long jobs check it

    // These run on a worker. A job that throws counts as one without a result.
    // A quick search that runs before the work of other jobs; true: the result is found, work() isn't needed.
    virtual bool find() { return false; }
    virtual void work() = 0;
    // These run on the owner's thread.
    virtual void deliver() = 0;
    virtual void drop() {} // called instead of deliver() if the queue was stopped first
};

class WorkQueue {
public:
    using Ticket = uint64_t; // never reused; 0 = none
    enum class Lane {
        // Delivered in the order in which the jobs were added, except that a result of find() is delivered at once.
        usual,
        urgent, // before all others, the latest job first; delivered as soon as it is done
        loose   // after all others; delivered as soon as it is done
    };
    enum class Delivery {
        inLoops,  // in every message loop of the owner's thread, also those of dialogs, menus and message boxes
        whenAsked // only in deliver(); a sleeping message loop is woken, so that its idle work can call that
    };

    WorkQueue(std::string name, size_t mostWorkers, Delivery delivery = Delivery::inLoops);
    ~WorkQueue() { stop(); }
    // Never freed: the requester may be destroyed before the result arrives. The queue belongs to the main thread and
    // stays until the program ends.
    static WorkQueue& lasting(std::string name, size_t mostWorkers);
    static WorkQueue& shared(); // a lasting queue for short jobs whose results a window needs soon
    static void stopLasting();  // called by the program at its end, when no window is left

    // These may be called on the owner's thread only, which is the one that calls start().
    bool start(); // starts the first worker; false = no thread could be started
    Ticket add(std::unique_ptr<Job> job, Lane lane = Lane::usual); // calls start() if needed; 0 = that failed
    Ticket addFinished(std::unique_ptr<Job> job); // the job is done already; it is delivered at the next opportunity
    bool cancel(Ticket ticket);                   // false = unknown, or being delivered already
    void pause(bool on);                          // calls are counted; running jobs are finished
    // Delivers results until the deadline (in ticks; 0 = all results). If the time runs out first, the caller must call
    // it again. The callbacks may call any function of the queue.
    void deliver(uint64_t deadline);
    void askToStop(); // starts no further job and cancels those that are running
    // Ends the workers and drops all jobs that aren't delivered. False = a worker hasn't ended within 30 s; it then
    // keeps the data that it uses.
    bool stop();

private:
    struct State;
    static void run(State& state);
    static void runUrgent(State& state); // runs urgent jobs on a worker of their own, since a user waits for them
    bool addWorker(void (*loop)(State&), ThreadPriority priority);
    static void leaveBehind(std::unique_ptr<Thread> worker, std::shared_ptr<State> state);

    const std::string name;
    const size_t mostWorkers;
    const Delivery delivery;
    std::shared_ptr<State> state; // shared with the workers, so that one that hangs can be left running
    std::vector<std::unique_ptr<Thread>> workers;
    Ticket lastTicket = 0;
};

#pragma GCC visibility pop

template <typename Value>
struct ResultOf {
    using Type = Result<Value>;
};
template <typename Value>
struct ResultOf<Result<Value>> {
    using Type = Result<Value>;
};

template <typename Work, typename Use>
class FunctionJob final : public Job {
public:
    FunctionJob(Work doWork, Use use)
        : doWork(std::move(doWork))
        , use(std::move(use)) {}
    void work() override {
        try {
            if constexpr (std::is_void_v<Value>) {
                doWork(cancellation.get_token());
                result.emplace();
            } else {
                result.emplace(doWork(cancellation.get_token()));
            }
        } catch (const std::exception& problem) {
            result.emplace(Error{-1, problem.what()});
        }
    }
    void deliver() override { use(std::move(*result)); }

private:
    using Value = std::invoke_result_t<Work&, std::stop_token>;
    Work doWork;
    Use use;
    std::optional<typename ResultOf<Value>::Type> result;
};

// `work` runs on a worker and must own all that it uses, since its requester may be destroyed meanwhile. `use` runs on
// the owner's thread with the result of `work`, or with the error that it returned or threw.
template <typename Work, typename Use>
std::unique_ptr<Job> jobOf(Work work, Use use) {
    return std::make_unique<FunctionJob<Work, Use>>(std::move(work), std::move(use));
}
