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
#include <string>
#include <vector>

#include "platform/base/thread.h"

class Job {
public:
    virtual ~Job() = default;
    uint64_t ticket = 0;        // of the queue
    virtual void work() = 0;    // on a worker; may throw, which counts as no result
    virtual void deliver() = 0; // on the owner's thread
    virtual void drop() {}      // on the owner's thread: the queue was stopped before its turn came
};

class WorkQueue {
public:
    using Ticket = uint64_t;                // never used again; 0 = none
    enum Lane { usual, urgent, laneCount }; // the urgent one goes first, latest job first
    enum class Order {
        asBegun,   // each lane is delivered in the order in which its jobs were begun
        asFinished // nobody waits for a slow one
    };

    WorkQueue(std::string name, size_t mostWorkers, Order order = Order::asBegun);
    ~WorkQueue() { stop(); }

    // All of these on the owner's thread, which is the one that calls start().
    bool start();                                            // with its first worker; false = there can't be one
    Ticket add(std::unique_ptr<Job> job, Lane lane = usual); // starts a queue that isn't running; 0 = it can't
    Ticket addFinished(std::unique_ptr<Job> job);            // is delivered at the next turn
    bool cancel(Ticket ticket);                              // false = unknown, or already on its way out
    void pause(bool on);                                     // counted; jobs that run are finished
    // Until the deadline (in ticks; 0 = all there is); who stops early has to come back by himself. Calls back, which
    // may call anything here.
    void deliver(uint64_t deadline);
    void askToStop(); // no further job is begun
    // Workers end, what they were doing is lost, the rest is dropped. False = some worker doesn't end within 30 s: it
    // keeps what it needs.
    bool stop();

private:
    struct Entry {
        Ticket ticket = 0;
        Lane lane = usual;
        uint64_t turn = 0; // within the lane, given when it is begun
        bool cancelled = false;
        std::unique_ptr<Job> job;
    };
    // Shared with the workers, so that one that hangs can be left behind.
    struct State {
        std::mutex lock;
        std::condition_variable changed;
        std::deque<Entry> waiting[laneCount];
        std::map<uint64_t, Entry> begun[laneCount];  // by turn; the job is missing while it runs
        std::deque<Entry> ready;                     // deliverable at once
        std::vector<std::unique_ptr<Job>> leftovers; // cancelled while they ran
        uint64_t nextTurn[laneCount] = {};
        size_t idle = 0;
        int pauses = 0;
        bool inOrder = true, stopping = false, told = false;
        ThreadId owner = 0;

        bool canBegin() const { return pauses <= 0 && (!waiting[urgent].empty() || !waiting[usual].empty()); }
        Entry begin();
        void finish(Lane lane, uint64_t turn, std::unique_ptr<Job> job);
        void wakeOwner(std::unique_lock<std::mutex>& guard);
    };
    static void run(State& state, std::stop_token ending);
    bool addWorker();
    bool next(Entry& entry);

    const std::string name;
    const size_t mostWorkers;
    const Order order;
    std::shared_ptr<State> state;
    std::vector<std::unique_ptr<Thread>> workers;
    Ticket lastTicket = 0;
};
