#include "imaging/core/file_sync.h"

#include <atomic>

namespace {
using Hook = void (*)();
std::atomic<Hook> readStart, writeStart, accessEnd;
std::atomic<BOOL (*)(MSG*)> messageCallback;
thread_local int accesses = 0;     // of this thread, nested
thread_local bool writing = false; // the outermost access is for writing: it covers those inside

void call(const std::atomic<Hook>& hook) {
    if (Hook function = hook.load()) function();
}
} // namespace

void KblSetFileSyncHandlers(void (*read)(), void (*write)(), void (*end)()) {
    readStart = read;
    writeStart = write;
    accessEnd = end;
}

void KblFileSyncReadStart() { call(readStart); }
void KblFileSyncWriteStart() { call(writeStart); }
void KblFileSyncAccessEnd() { call(accessEnd); }

void KblSetMessageCallback(BOOL (*callback)(MSG*)) { messageCallback = callback; }
BOOL (*KblGetMessageCallback())(MSG*) { return messageCallback; }

FileAccess::FileAccess(Kind kind) {
    if (accesses == 0) writing = kind == write;
    if (!writing || accesses == 0) {
        end = accessEnd;
        call(writing ? writeStart : readStart);
    }
    ++accesses;
}

FileAccess::~FileAccess() {
    --accesses;
    if (end) end();
}
