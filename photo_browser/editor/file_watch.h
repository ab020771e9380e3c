// Detects that another program has written a file. It reads the file's size and time at each call.
#pragma once

#include <optional>
#include <string>

#include "platform/base/file_stamp.h"

class FileWatch {
public:
    void Follow(const std::string& file); // remembers the file's present state; "" stops watching
    bool Look();       // true if the file has changed and stayed the same since the last call, until that is reported
    bool HasChanged(); // reports it: calls Look(), but returns true only once
    bool IsOtherNow() const; // whether it has changed since Acknowledge() or Follow(), reported or not
    bool WasWritten() const; // whether it has changed since Follow(), reported or not
    // The same file has another path, perhaps on another disk.
    void Rename(const std::string& now);
    void Acknowledge(); // the user knows the file's present state
    void Refuse();      // the user doesn't want to replace the file: HasChanged() reports nothing more
    void Skip();        // the present state is being read: HasChanged() reports only later ones

private:
    using State = std::optional<FileStamp>; // nothing if there is no file
    static State stateOf(const std::string& file);

    std::string path;
    State followed, known, seen, skipped;
    bool hasTold = false;
    bool isGone = false; // the file was missing, and what has its name now may be another one
};
