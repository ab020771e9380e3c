#include "browser_core/thumbnails/file_sync_lock.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <vector>

#include "platform/base/thread.h"

namespace {
TEST(FileSyncLock, LetsAWriterInWhileReadersKeepComing) {
    FileSyncLock& lock = FileSyncLock::shared();
    std::atomic<int> reading = 0, writing = 0, writes = 0, faults = 0;
    std::atomic<bool> over = false;
    std::vector<Thread> threads;
    for (int i = 0; i < 6; ++i)
        threads.emplace_back("reader", [&](std::stop_token) {
            while (!over) {
                lock.readStart();
                ++reading;
                lock.readStart(); // a second read must be possible while a writer waits
                faults += writing != 0;
                lock.accessEnd();
                --reading;
                lock.accessEnd();
            }
        });
    for (int i = 0; i < 2; ++i)
        threads.emplace_back("writer", [&](std::stop_token) {
            for (int count = 0; count < 200; ++count) {
                lock.writeStart();
                ++writing;
                lock.readStart(); // a writer may read and write again
                lock.writeStart();
                faults += reading != 0 || writing != 1;
                lock.accessEnd();
                lock.accessEnd();
                --writing;
                lock.accessEnd();
                ++writes;
            }
        });
    threads[6].join();
    threads[7].join();
    over = true;
    threads.clear();
    EXPECT_EQ(writes, 400);
    EXPECT_EQ(faults, 0);
}

TEST(FileSyncLock, WaitsOnceForAThreadThatHangs) {
    FileSyncLock& lock = FileSyncLock::shared();
    Event isHanging, diskIsBack;
    const Thread hanging("hanging", [&](std::stop_token) {
        lock.readStart();
        isHanging.set();
        diskIsBack.wait();
        lock.accessEnd();
    });
    isHanging.wait();
    const auto begin = std::chrono::steady_clock::now();
    for (int picture = 0; picture < 400; ++picture) {
        lock.writeStart();
        lock.accessEnd();
    }
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(60));

    // Others are still waited for.
    std::atomic<bool> isReading = true;
    Event hasBegun;
    const Thread reader("reader", [&](std::stop_token) {
        lock.readStart();
        hasBegun.set();
        Sleep(100);
        isReading = false;
        lock.accessEnd();
    });
    hasBegun.wait();
    lock.writeStart();
    EXPECT_FALSE(isReading);
    lock.accessEnd();
    diskIsBack.set();
}
} // namespace
