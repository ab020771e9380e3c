// Work in the background whose results come back to the owner's thread. Workers come when there is something to do, up
// to as many as were allowed, and stay until stop().
//
// Every job is freed on the owner's thread, exactly once: after its delivery, its drop, or its cancellation.
#pragma once

#include <condition_variable>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <stop_token>
#include <string>
#include <vector>

#include "platform/base/thread.h"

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

    WorkQueue(std::string name, size_t mostWorkers);
    ~WorkQueue() { stop(); }

    // All of these on the owner's thread, which is the one that calls start().
    bool start();                                                  // with its first worker; false = there can't be one
    Ticket add(std::unique_ptr<Job> job, Lane lane = Lane::usual); // starts a queue that isn't running; 0 = it can't
    Ticket addFinished(std::unique_ptr<Job> job);                  // is delivered at the next turn
    bool cancel(Ticket ticket);                                    // false = unknown, or already on its way out
    void pause(bool on);                                           // counted; jobs that run are finished
    // Until the deadline (in ticks; 0 = all there is); who stops early has to come back by himself. Calls back, which
    // may call anything here.
    void deliver(uint64_t deadline);
    void askToStop(); // no further job is begun
    // Workers end, what they were doing is lost, the rest is dropped. False = some worker doesn't end within 30 s: it
    // keeps what it needs.
    bool stop();

private:
    struct State;
    static void run(State& state);
    static void runUrgent(State& state); // somebody waits for these, so they have a quicker worker of their own
    bool addWorker(void (*loop)(State&), ThreadPriority priority);
    std::unique_ptr<Job> next();

    const std::string name;
    const size_t mostWorkers;
    std::shared_ptr<State> state; // shared with the workers, so that one that hangs can be left behind
    std::vector<std::unique_ptr<Thread>> workers;
    Ticket lastTicket = 0;
};
