// Tells when something changes in a folder or in its direct sub-folders.
#pragma once

#include <memory>
#include <string>

#include "platform/base/events.h"
#include "platform/base/result.h"

#pragma GCC visibility push(default)

enum FolderChange : UINT {
    FILE_NOTIFY_CHANGE_FILE_NAME = 1, // files appear, go or get another name
    FILE_NOTIFY_CHANGE_DIR_NAME = 2,  // the same for folders
    FILE_NOTIFY_CHANGE_LAST_WRITE = 0x10
};

class FolderWatch {
public:
    static Result<FolderWatch> open(const std::string& folder, UINT changes);
    FolderWatch(FolderWatch&&) noexcept = default;
    FolderWatch& operator=(FolderWatch&&) noexcept = default;

    // Set from the first change on until rearm(): re-arm first, then look at the folder, and nothing is missed. The
    // message loop of the thread that opened the watch wakes up for it.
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
