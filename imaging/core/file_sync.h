// Hooks by which the host locks image files, so that no thumbnail is read from a file that is being replaced. There is
// one set of hooks for the process. It must be set before other threads use the library.
#pragma once

#include "platform/base/types.h"

struct MSG;

#pragma GCC visibility push(default)

extern "C" {
// Each start is followed by exactly one end on the same thread. A hook may block until the file is available. Read
// accesses may be nested. Hooks may be null.
void KblSetFileSyncHandlers(void (*readStart)(), void (*writeStart)(), void (*accessEnd)());
void KblFileSyncReadStart();
void KblFileSyncWriteStart();
void KblFileSyncAccessEnd();

// The callback gets the messages of the library's dialogs and returns true if the host has handled a message.
void KblSetMessageCallback(BOOL (*callback)(MSG* message));
BOOL (*KblGetMessageCallback())(MSG* message);
}

// Calls the hooks at the beginning and the end of an access. If the thread is already reading, a write access is
// reported as a read, since it would deadlock with itself otherwise.
class FileAccess {
public:
    enum Kind { read, write };
    explicit FileAccess(Kind kind);
    ~FileAccess();
    FileAccess(const FileAccess&) = delete;

private:
    void (*end)() = nullptr; // the hook that was set when the access began
};

#pragma GCC visibility pop
