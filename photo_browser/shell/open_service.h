// Passes command lines to a running instance of the program. This is an option of the user; by default, each instance
// opens its own files. All functions must be called on the main thread.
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

    // Returns true if a running instance has accepted the command line. If there is none or it is busy, returns false,
    // and this instance has to open the files.
    static bool HandOver(const CommandLine& line);

    // Starts receiving command lines, unless another instance already does.
    void Start();
    bool IsOpen() const { return service.has_value(); }
    void Serve(CMainFrame& frame); // lets the frame open what is received, including what has come since Start()
    void Stop();

    // Other programs send "[Open]["/home/anna/lake.jpg"]", "[Browse]" or "[BrowseNew]". Returns the message for the
    // main window, and the path that is its parameter.
    struct Request {
        UINT message;
        std::string path;
    };
    static std::optional<Request> Parse(const std::string& command);

private:
    struct State;
    std::shared_ptr<State> state; // shared with calls that are still queued for the main thread
    std::optional<LocalService> service;
};
