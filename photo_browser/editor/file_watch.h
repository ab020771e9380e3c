// Detects that another program has written a file. It reads the file's size and time at each call.
#pragma once

#include <string>

#include "platform/base/types.h"

class FileWatch {
public:
    void Follow(const std::string& file); // remembers the file's present state; "" stops watching
    bool HasChanged();       // true once, when the file has changed and stayed the same since the last call
    bool IsOtherNow() const; // whether it has changed since HasChanged() has reported it, or since Follow()
    bool WasWritten() const; // whether it has changed since Follow(), reported or not
    void Rename(const std::string& now) { path = now; } // the same file has another path
    void Acknowledge();                                 // the user knows the file's present state

private:
    struct State {
        bool exists = false;
        uint64_t size = 0;
        FILETIME written;
        bool operator==(const State&) const = default;
    };
    static State stateOf(const std::string& file);

    std::string path;
    State followed, known, seen;
    bool hasTold = false;
};
