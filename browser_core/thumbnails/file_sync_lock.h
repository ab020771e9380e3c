// The lock around every access to a picture file: readers share it, a writer has it alone. Readers that come while a
// writer waits stand behind it, or many decoders would never let it in; who reads already may go on reading. A thread
// that reads must not ask to write: it would wait for itself.
#pragma once

#include <condition_variable>
#include <mutex>

#include "platform/base/thread.h"

class FileSyncLock {
public:
    static FileSyncLock& shared(); // one for the process
    void readStart();
    void writeStart();
    void accessEnd(); // of either; the last one lets go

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
