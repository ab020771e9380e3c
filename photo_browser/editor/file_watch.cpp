#include "photo_browser/editor/file_watch.h"

#include "platform/base/file.h"
#include "platform/shell/volumes.h"

FileWatch::State FileWatch::stateOf(const std::string& file) {
    if (isOutOfReach(file)) return {};
    const Result<FileInfo> info = fileInfo(file);
    return info ? State{true, info->size, info->written} : State();
}

void FileWatch::Follow(const std::string& file) {
    path = file;
    followed = known = seen = path.empty() ? State() : stateOf(path);
    hasTold = false;
}

// A deleted file can't be read again, so the deletion isn't reported.
bool FileWatch::HasChanged() {
    if (path.empty() || hasTold || isOutOfReach(path)) return false;
    const State now = stateOf(path);
    const bool isAtRest = now == std::exchange(seen, now);
    if (now == known || !isAtRest) return false;
    known = now;
    hasTold = true;
    return now.exists;
}

bool FileWatch::IsOtherNow() const {
    if (path.empty()) return false;
    const State now = stateOf(path);
    return now.exists && now != known;
}

void FileWatch::Acknowledge() { known = stateOf(path); }

bool FileWatch::WasWritten() const {
    if (path.empty()) return false;
    const State now = stateOf(path);
    return now.exists && now != followed;
}
