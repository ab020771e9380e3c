// Opening files and addresses with the programs that the user has chosen for them, and what our own programs tell the
// desktop about themselves. Main thread only.
#pragma once

#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

// Without an application each file opens in the one that the user has chosen for its kind. Folders open as well.
Result<void> openFiles(const std::vector<std::string>& files, const std::string& applicationId = {});
Result<void> openLink(const std::string& address); // only http, https, ftp and mailto

struct Application {
    std::string id, name;
};
std::vector<Application> applicationsFor(const std::string& file); // the user's choice first

// A program of ours as the desktop shall know it. Extensions come with their dot.
struct ProgramEntry {
    std::string id;      // "KPX5"
    std::string name;    // in menus
    std::string program; // its full path
    std::vector<std::string> extensions;
};
Result<void> registerProgram(const ProgramEntry& entry); // written anew only when something differs
bool isProgramRegistered(const ProgramEntry& entry);
Result<void> unregisterProgram(const std::string& id);
std::string typeOfExtension(std::string_view extension);     // the desktop's name for such files, "" for unknown ones
std::string programForExtension(std::string_view extension); // the id of the user's choice, "" without one
Result<void> setProgramForExtension(std::string_view extension, const std::string& id); // "" forgets the choice

enum class WallpaperStyle { centred, tiled, stretched };
Result<void> setWallpaper(const std::string& picture, WallpaperStyle style = WallpaperStyle::centred); // "": none
std::string wallpaper();                                                                               // "" without one

#pragma GCC visibility pop
