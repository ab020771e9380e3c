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
    // Outlives the process: a thread that was left behind may still look at it when everything static has ended.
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
    list.StopAll(100);      // comes back
    Worker::released.set(); // it may end in peace now
}
