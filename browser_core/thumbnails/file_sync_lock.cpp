#include "browser_core/thumbnails/file_sync_lock.h"

namespace {
thread_local int ownReads = 0;
}

FileSyncLock& FileSyncLock::shared() {
    static FileSyncLock* lock = new FileSyncLock; // never freed: threads may still be reading while the process ends
    return *lock;
}

void FileSyncLock::readStart() {
    if (ownReads > 0) {
        ++ownReads;
        return;
    }
    std::unique_lock guard(lock);
    if (writer == GetCurrentThreadId()) {
        ++writerHolds;
        return;
    }
    changed.wait(guard, [&] { return writer == 0 && waitingWriters == 0; });
    ++readers;
    ownReads = 1;
}

void FileSyncLock::writeStart() {
    std::unique_lock guard(lock);
    if (writer == GetCurrentThreadId()) {
        ++writerHolds;
        return;
    }
    ++waitingWriters;
    changed.wait(guard, [&] { return writer == 0 && readers == 0; });
    --waitingWriters;
    writer = GetCurrentThreadId();
    writerHolds = 1;
}

void FileSyncLock::accessEnd() {
    if (ownReads > 1) {
        --ownReads;
        return;
    }
    std::lock_guard guard(lock);
    if (ownReads == 1) {
        ownReads = 0;
        --readers;
    } else if (writer == GetCurrentThreadId() && --writerHolds == 0) {
        writer = 0;
    }
    changed.notify_all();
}
