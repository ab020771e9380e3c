#include "photo_browser/editor/file_watch.h"

#include "platform/shell/volumes.h"

FileWatch::State FileWatch::stateOf(const std::string& file) {
    return isOutOfReach(file) ? std::nullopt : FileStamp::of(file);
}

void FileWatch::Follow(const std::string& file) {
    path = file;
    followed = known = seen = skipped = path.empty() ? State() : stateOf(path);
    hasTold = isGone = false;
}

// A missing file isn't reported, since it can't be read again. Its former state stays known: its disk may come back.
// What has its name meanwhile isn't reported either: it may be another photograph, which mustn't be replaced without a
// question. A file counts as gone only when two calls in a row miss it, since programs delete files to write them anew.
bool FileWatch::Look() {
    if (path.empty() || hasTold || isOutOfReach(path)) return false;
    const State now = stateOf(path);
    const bool isAtRest = now == std::exchange(seen, now);
    if (now == known) isGone = false;
    if (now == known || !isAtRest) return false;
    if (!now) isGone = true;
    return !isGone && now != skipped;
}

bool FileWatch::HasChanged() {
    if (!Look()) return false;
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
    for (State* const state : {&followed, &known, &seen, &skipped})
        if (moved && *state && moved->mayBeMovedFrom(**state)) *state = moved;
}

void FileWatch::Acknowledge() { known = stateOf(path); }

void FileWatch::Refuse() { hasTold = true; }

void FileWatch::Skip() {
    skipped = stateOf(path);
    hasTold = false;
}

bool FileWatch::WasWritten() const {
    if (path.empty()) return false;
    const State now = stateOf(path);
    return now && now != followed;
}
