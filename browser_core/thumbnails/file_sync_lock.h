// The lock for access to picture files: several threads may read at once, but only one may write. While a writer waits,
// new readers wait behind it, or many decoders would keep it out; a thread that is reading already may start another
// read. A thread that is reading must not call writeStart(): that would be a deadlock.
#pragma once

#include <condition_variable>
#include <mutex>

#include "platform/base/thread.h"

class FileSyncLock {
public:
    static FileSyncLock& shared(); // the only one in the process
    void readStart();
    void writeStart();
    void accessEnd(); // ends a read or a write; the last call of the thread releases the lock

private:
    FileSyncLock() = default;
    std::mutex lock;
    std::condition_variable changed;
    int readers = 0, waitingWriters = 0;
    ThreadId writer = 0;
    int writerHolds = 0;
};

class PictureReading {
public:
    PictureReading() { FileSyncLock::shared().readStart(); }
    ~PictureReading() { FileSyncLock::shared().accessEnd(); }
    PictureReading(const PictureReading&) = delete;
};
