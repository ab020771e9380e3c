// Hands paths to the program that runs already. Normally off: each start of the program opens what it is given itself.
#pragma once

#include <optional>
#include <string>

#include "platform/base/local_service.h"
#include "platform/base/types.h"

class OpenService {
public:
    // Other starts send "[Open]["/home/anna/lake.jpg"]", "[Browse]" or "[BrowseNew]" from then on.
    Result<void> Start();
    void Stop();
    bool HandOver(const std::string& path) const; // true: that one opens it

    // For the main window: which message, and the path that goes with it.
    struct Request {
        UINT message;
        std::string path;
    };
    static std::optional<Request> Parse(const std::string& command);

private:
    std::optional<LocalService> service;
    bool otherInstance = false;
};
