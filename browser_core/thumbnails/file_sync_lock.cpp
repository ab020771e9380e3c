#include "browser_core/thumbnails/file_sync_lock.h"

#include <algorithm>

using std::chrono::steady_clock;

namespace {
constexpr std::chrono::seconds patience{5};
constexpr std::chrono::milliseconds lookAgain{50}; // nobody notifies the waiting threads when an access gets too old

thread_local int ownAccesses = 0; // the calling thread's nested accesses
} // namespace

FileSyncLock& FileSyncLock::shared() {
    static FileSyncLock* lock = new FileSyncLock; // never freed: threads may still be reading while the process ends
    return *lock;
}

bool FileSyncLock::mustWait(Kind kind) const {
    if (kind == Kind::read && waitingWriters > 0) return true;
    const auto oldest = steady_clock::now() - patience;
    return std::ranges::any_of(accesses, [&](const auto& each) {
        const Access& other = each.second;
        return other.begin > oldest && (kind == Kind::write || other.kind == Kind::write);
    });
}

void FileSyncLock::start(Kind kind) {
    if (ownAccesses++ > 0) return;
    std::unique_lock guard(lock);
    waitingWriters += kind == Kind::write;
    while (mustWait(kind))
        changed.wait_for(guard, lookAgain);
    waitingWriters -= kind == Kind::write;
    accesses[std::this_thread::get_id()] = {kind, steady_clock::now()};
}

void FileSyncLock::accessEnd() {
    if (ownAccesses == 0 || --ownAccesses > 0) return;
    const std::lock_guard guard(lock);
    accesses.erase(std::this_thread::get_id());
    changed.notify_all();
}
