// The border to the plug-in that knows the desktop's own libraries: kinds of files, programs for them, the wallpaper.
#pragma once

#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/shell/associations.h"

struct ContentType {
    std::string name;        // "image/jpeg"; "" when the name of the file tells nothing
    std::string description; // in the user's language
};

class DesktopService {
public:
    virtual ~DesktopService() = default;
    virtual ContentType typeOfName(const std::string& fileName) = 0; // from any thread
    virtual std::string typeOfFile(const std::string& path) = 0;     // looks into it where the name tells nothing

    virtual std::vector<Application> applicationsFor(const std::string& contentType) = 0;
    virtual std::string defaultFor(const std::string& contentType) = 0; // an application's id or ""
    virtual void awaitApplication(const std::string& id) = 0;           // whose file was written just now
    virtual Result<void> setDefault(const std::string& contentType, const std::string& id) = 0; // "" forgets it
    virtual Result<void> openFiles(const std::string& applicationId, const std::vector<std::string>& files) = 0;
    virtual Result<void> openLink(const std::string& address) = 0;

    virtual Result<void> setWallpaper(const std::string& picture, WallpaperStyle style) = 0;
    virtual std::string wallpaper() = 0;
};

// What the plug-in exports, under the name "desktopService". It lives as long as the process.
using GetDesktopService = DesktopService*();

DesktopService* openDesktopService(); // null: the plug-in is missing
