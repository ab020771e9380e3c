// Work in the background whose results come back to the owner's thread. Workers come when there is something to do, up
// to as many as were allowed, and stay until stop().
//
// Every job is freed on the owner's thread, exactly once: after its delivery, its drop, or its cancellation.
//
//     queue.add(jobOf([path](std::stop_token stop) { return readHeader(path, stop); },
//                     [this](Result<Header> header) { show(header); }));
//
// Who wants only the answer to his newest question takes a LatestRequest (latest_request.h).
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
    uint64_t ticket = 0;           // of the queue
    std::stop_source cancellation; // long work looks at it

    // On a worker. What they throw counts as no result.
    virtual bool find() { return false; } // a quick look before the work of others; true: no work is left
    virtual void work() = 0;
    // On the owner's thread.
    virtual void deliver() = 0;
    virtual void drop() {} // the queue was stopped before its turn came
};

class WorkQueue {
public:
    using Ticket = uint64_t; // never used again; 0 = none
    enum class Lane {
        usual,  // delivered in the order in which the jobs came, but found ones at once
        urgent, // goes first, the latest job before others; delivered as soon as it is done
        loose   // after others have begun; delivered as soon as it is done
    };
    enum class Delivery {
        inLoops,  // by every message loop of the owner's thread, also those of dialogs, menus and messages
        whenAsked // by deliver() alone; a sleeping message loop is woken, so that its idle work can call it
    };

    WorkQueue(std::string name, size_t mostWorkers, Delivery delivery = Delivery::inLoops);
    ~WorkQueue() { stop(); }
    // One that is never freed, so that who asks may go before the answer comes. It belongs to the main thread and ends
    // with the program.
    static WorkQueue& lasting(std::string name, size_t mostWorkers);
    static WorkQueue& shared(); // a lasting one for short work that windows wait for
    static void stopLasting();  // by the program, when nobody is left to hear an answer

    // All of these on the owner's thread, which is the one that calls start().
    bool start();                                                  // with its first worker; false = there can't be one
    Ticket add(std::unique_ptr<Job> job, Lane lane = Lane::usual); // starts a queue that isn't running; 0 = it can't
    Ticket addFinished(std::unique_ptr<Job> job);                  // is delivered at the next turn
    bool cancel(Ticket ticket);                                    // false = unknown, or already on its way out
    void pause(bool on);                                           // counted; jobs that run are finished
    // Until the deadline (in ticks; 0 = all there is); who stops early has to come back by himself. Calls back, which
    // may call anything here.
    void deliver(uint64_t deadline);
    void askToStop(); // no further job is begun, and running ones are cancelled
    // Workers end, what they were doing is lost, the rest is dropped. False = some worker doesn't end within 30 s: it
    // keeps what it needs.
    bool stop();

private:
    struct State;
    static void run(State& state);
    static void runUrgent(State& state); // somebody waits for these, so they have a quicker worker of their own
    bool addWorker(void (*loop)(State&), ThreadPriority priority);
    static void leaveBehind(std::unique_ptr<Thread> worker, std::shared_ptr<State> state);

    const std::string name;
    const size_t mostWorkers;
    const Delivery delivery;
    std::shared_ptr<State> state; // shared with the workers, so that one that hangs can be left behind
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

// Work runs on a worker and owns all that it uses, since nobody waits for it. Use gets its value, or the error that it
// gave or threw, on the owner's thread.
template <typename Work, typename Use>
std::unique_ptr<Job> jobOf(Work work, Use use) {
    return std::make_unique<FunctionJob<Work, Use>>(std::move(work), std::move(use));
}
