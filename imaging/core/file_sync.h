// The host's own lock around every access to an image file, so that no thumbnail is read from a file that is being
// replaced. One set of hooks for the process, set before other threads use the library.
#pragma once

#include "platform/base/types.h"

struct MSG;

#pragma GCC visibility push(default)

extern "C" {
// Each start is followed by exactly one end on the same thread; a hook may block until the file is free. Reading nests.
// Null hooks aren't called.
void KblSetFileSyncHandlers(void (*readStart)(), void (*writeStart)(), void (*accessEnd)());
void KblFileSyncReadStart();
void KblFileSyncWriteStart();
void KblFileSyncAccessEnd();

// Gets the messages of the dialogs that the library shows; true: the host has handled the message.
void KblSetMessageCallback(BOOL (*callback)(MSG* message));
BOOL (*KblGetMessageCallback())(MSG* message);
}

// Brackets an access. A thread that is reading never asks for a file alone, since it would wait for itself: it reads
// on.
class FileAccess {
public:
    enum Kind { read, write };
    explicit FileAccess(Kind kind);
    ~FileAccess();
    FileAccess(const FileAccess&) = delete;

private:
    void (*end)() = nullptr; // whoever heard of its beginning hears of its end
};

#pragma GCC visibility pop
