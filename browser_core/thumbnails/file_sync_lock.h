// The lock for access to picture files: several threads may read at once, but only one may write. While a writer waits,
// new readers wait behind it, or many decoders would keep it out. A thread that has an access already gets further ones
// at once; if it is reading, it must not call writeStart(), which wouldn't wait for the other readers.
//
// Nobody waits for an access that has lasted 5 seconds: it may hang on a network disk that doesn't answer, and pictures
// on other disks must still be saved. Such an access does no harm, since files are replaced as a whole. The lock only
// serves Windows shares, which can't replace a file while this program has it open.
#pragma once

#include <chrono>
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

class FileSyncLock {
public:
    static FileSyncLock& shared(); // the only one in the process
    void readStart() { start(Kind::read); }
    void writeStart() { start(Kind::write); }
    void accessEnd(); // ends a read or a write; the last call of the thread releases the lock

private:
    enum class Kind { read, write };
    struct Access {
        Kind kind;
        std::chrono::steady_clock::time_point begin;
    };

    FileSyncLock() = default;
    void start(Kind kind);
    bool mustWait(Kind kind) const;

    std::mutex lock;
    std::condition_variable changed;
    std::map<std::thread::id, Access> accesses; // of the threads that read or write
    int waitingWriters = 0;
};

class PictureReading {
public:
    PictureReading() { FileSyncLock::shared().readStart(); }
    ~PictureReading() { FileSyncLock::shared().accessEnd(); }
    PictureReading(const PictureReading&) = delete;
};
