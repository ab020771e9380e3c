// Reports changes in a folder and in its direct sub-folders.
#pragma once

#include <memory>
#include <string>

#include "platform/base/events.h"
#include "platform/base/result.h"

#pragma GCC visibility push(default)

enum FolderChange : UINT {
    FILE_NOTIFY_CHANGE_FILE_NAME = 1, // files are created, deleted or renamed
    FILE_NOTIFY_CHANGE_DIR_NAME = 2,  // the same for folders
    FILE_NOTIFY_CHANGE_LAST_WRITE = 0x10
};

class FolderWatch {
public:
    static Result<FolderWatch> open(const std::string& folder, UINT changes);
    FolderWatch(FolderWatch&&) noexcept = default;
    FolderWatch& operator=(FolderWatch&&) noexcept = default;

    // Set by the first change, and reset by rearm(). Call rearm() before reading the folder, so that no change is
    // missed. The event also wakes the message loop of the thread that opened the watch.
    Event& changed() const;
    void rearm();

private:
    struct State;
    explicit FolderWatch(std::shared_ptr<State> state)
        : state(std::move(state)) {}
    friend class FolderWatcher;
    std::shared_ptr<State> state;
};

#pragma GCC visibility pop
