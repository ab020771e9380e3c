#include "imaging/core/file_sync.h"

#include <atomic>
#include <mutex>

namespace {
using Hook = void (*)();
// These are replaced together. Otherwise an access could begin with one host's hook and end with another one's.
struct Hooks {
    Hook readStart = nullptr, writeStart = nullptr, accessEnd = nullptr;
};
std::mutex hooksLock;
Hooks installed;
std::atomic<BOOL (*)(MSG*)> messageCallback;
thread_local int accesses = 0;     // nested accesses of this thread
thread_local bool writing = false; // the outermost access is for writing and includes the nested ones

Hooks hooks() {
    const std::lock_guard guard(hooksLock);
    return installed;
}
void call(Hook hook) {
    if (hook) hook();
}
} // namespace

void KblSetFileSyncHandlers(void (*read)(), void (*write)(), void (*end)()) {
    const std::lock_guard guard(hooksLock);
    installed = {read, write, end};
}

void KblFileSyncReadStart() { call(hooks().readStart); }
void KblFileSyncWriteStart() { call(hooks().writeStart); }
void KblFileSyncAccessEnd() { call(hooks().accessEnd); }

void KblSetMessageCallback(BOOL (*callback)(MSG*)) { messageCallback = callback; }
BOOL (*KblGetMessageCallback())(MSG*) { return messageCallback; }

FileAccess::FileAccess(Kind kind) {
    if (accesses == 0) writing = kind == write;
    if (!writing || accesses == 0) {
        const Hooks now = hooks();
        end = now.accessEnd;
        call(writing ? now.writeStart : now.readStart);
    }
    ++accesses;
}

FileAccess::~FileAccess() {
    --accesses;
    if (end) end();
}
