// Hands command lines to the program that runs already. Normally off: each start of the program opens what it is given
// itself. All functions belong to the main thread.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "photo_browser/shell/command_line.h"
#include "platform/base/local_service.h"
#include "platform/base/types.h"

class CMainFrame;

class OpenService {
public:
    OpenService();
    ~OpenService() { Stop(); }

    // True: the running program's main thread has taken it. False: there is none, or it is busy, and this one opens it.
    static bool HandOver(const CommandLine& line);

    // Hears what other starts hand over, unless another program does so already.
    void Start();
    bool IsOpen() const { return service.has_value(); }
    void Serve(CMainFrame& frame); // which opens it, also what has come since Start()
    void Stop();

    // Other programs send "[Open]["/home/anna/lake.jpg"]", "[Browse]" or "[BrowseNew]". For the main window: which
    // message, and the path that goes with it.
    struct Request {
        UINT message;
        std::string path;
    };
    static std::optional<Request> Parse(const std::string& command);

private:
    struct State;
    std::shared_ptr<State> state; // shared with calls that still wait for the main thread
    std::optional<LocalService> service;
};
