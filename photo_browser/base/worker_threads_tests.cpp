#include <gtest/gtest.h>

#include "photo_browser/base/worker_threads.h"

namespace {
struct Worker : CThread {
    explicit Worker(bool listens = true)
        : listens(listens) {}
    ~Worker() override { End(); }
    int Run() override {
        while (!(listens ? IsStopRequested() : released.wait(0)))
            Sleep(1);
        return 7;
    }
    const bool listens;
    // Never destroyed: an abandoned thread may still use it after static objects were destroyed.
    static inline Event& released = *new Event(Event::manualReset);
};
} // namespace

TEST(WorkerThreads, RunOnceAtATime) {
    Worker worker;
    EXPECT_EQ(worker.GetExitCode(), CThread::neverStarted);
    worker.Start();
    EXPECT_TRUE(worker.IsRunning());
    EXPECT_THROW(worker.Start(), CThreadException);
    EXPECT_TRUE(worker.End());
    EXPECT_EQ(worker.GetExitCode(), 7);
    worker.Start();
}

TEST(WorkerThreads, TheProgramEndsAlsoWithoutThem) {
    CThreadList list;
    for (const bool listens : {true, false}) {
        auto worker = std::make_unique<Worker>(listens);
        worker->Start();
        list.Add(std::move(worker));
    }
    list.StopAll(100);      // returns although the thread still runs
    Worker::released.set(); // lets the thread end
}
