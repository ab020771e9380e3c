#include "photo_browser/editor/file_watch.h"

#include "platform/shell/volumes.h"

FileWatch::State FileWatch::stateOf(const std::string& file) {
    return isOutOfReach(file) ? std::nullopt : FileStamp::of(file);
}

void FileWatch::Follow(const std::string& file) {
    path = file;
    followed = known = seen = path.empty() ? State() : stateOf(path);
    hasTold = false;
}

// A missing file isn't reported, since it can't be read again. Its former state stays known: its disk may come back.
bool FileWatch::HasChanged() {
    if (path.empty() || hasTold || isOutOfReach(path)) return false;
    const State now = stateOf(path);
    const bool isAtRest = now == std::exchange(seen, now);
    if (!now || now == known || !isAtRest) return false;
    known = now;
    hasTold = true;
    return true;
}

bool FileWatch::IsOtherNow() const {
    if (path.empty()) return false;
    const State now = stateOf(path);
    return now && now != known;
}

// The new disk may store times less exactly, which is no change.
void FileWatch::Rename(const std::string& now) {
    if (now == path) return;
    path = now;
    const State moved = stateOf(path);
    for (State* const state : {&followed, &known, &seen})
        if (moved && *state && moved->mayBeMovedFrom(**state)) *state = moved;
}

void FileWatch::Acknowledge() { known = stateOf(path); }

bool FileWatch::WasWritten() const {
    if (path.empty()) return false;
    const State now = stateOf(path);
    return now && now != followed;
}
