// The interface of the plug-in that uses the desktop's own libraries: kinds of files, their programs, folders on
// servers, and the wallpaper.
#pragma once

#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/shell/associations.h"

struct ContentType {
    std::string name;        // "image/jpeg"; "" if the file's name doesn't tell
    std::string description; // in the user's language
};

struct ServerEntry { // a file or folder, or what a link leads to
    std::string name;
    bool isFolder = false, isReadOnly = false;
    uint64_t size = 0;
    int64_t written = 0, accessed = 0; // in seconds since 1970, as the system tells them
};

class DesktopService {
public:
    virtual ~DesktopService() = default;
    virtual ContentType typeOfName(const std::string& fileName) = 0; // thread-safe
    virtual std::string typeOfFile(const std::string& path) = 0;     // reads the file if its name doesn't tell

    // Asks the server once for all entries of a folder. Empty if the folder isn't on a server that the desktop has
    // mounted, and incomplete if the connection breaks. Thread-safe.
    virtual std::vector<ServerEntry> listServer(const std::string& folder) = 0;

    virtual std::vector<Application> applicationsFor(const std::string& contentType) = 0;
    virtual std::string defaultFor(const std::string& contentType) = 0; // returns an application's id or ""
    // Waits until the library knows an application whose file was just written.
    virtual void awaitApplication(const std::string& id) = 0;
    // An empty id removes the user's choice.
    virtual Result<void> setDefault(const std::string& contentType, const std::string& id) = 0;
    virtual Result<void> openFiles(const std::string& applicationId, const std::vector<std::string>& files) = 0;
    virtual Result<void> openLink(const std::string& address) = 0;

    virtual Result<void> setWallpaper(const std::string& picture, WallpaperStyle style) = 0;
    virtual std::string wallpaper() = 0;
};

// Exported by the plug-in under the name "desktopService". The object lives as long as the process.
using GetDesktopService = DesktopService*();

DesktopService* openDesktopService(); // null if the plug-in is missing
