// Tells when somebody else has written a file. It looks at the disk whenever it is asked.
#pragma once

#include <string>

#include "platform/base/types.h"

class FileWatch {
public:
    void Follow(const std::string& file); // as it is now; "": nothing
    bool HasChanged();                    // once; and only when it has come to rest since the last question
    bool IsOtherNow() const;              // than it was then, or when it was last told of
    bool WasWritten() const;              // since it is followed, whoever knows of it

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
