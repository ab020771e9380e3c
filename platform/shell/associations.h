// Opens files and addresses with the programs that the user has chosen for them, and registers the suite's own
// programs. Main thread only.
#pragma once

#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

// Without an application, each file is opened by the program that the user has chosen for its kind. Folders can be
// opened, too.
Result<void> openFiles(const std::vector<std::string>& files, const std::string& applicationId = {});
Result<void> openLink(const std::string& address); // only http, https, ftp and mailto

struct Application {
    std::string id, name;
};
std::vector<Application> applicationsFor(const std::string& file); // the user's choice comes first

// A program of the suite, for the desktop's list of applications. Extensions contain their dot.
struct ProgramEntry {
    std::string id;      // "KPX5"
    std::string name;    // as shown in menus
    std::string program; // its full path; its icon is beside it, with ".png" added to the name
    std::vector<std::string> extensions;
};
Result<void> registerProgram(const ProgramEntry& entry); // writes the entry only if something differs
bool isProgramRegistered(const ProgramEntry& entry);
Result<void> unregisterProgram(const std::string& id);
std::string typeOfExtension(std::string_view extension);     // the MIME type; "" if it is unknown
std::string programForExtension(std::string_view extension); // the id of the program that the user has chosen, or ""
// An empty id removes the user's choice.
Result<void> setProgramForExtension(std::string_view extension, const std::string& id);

enum class WallpaperStyle { centred, tiled, stretched };
// An empty path removes the wallpaper.
Result<void> setWallpaper(const std::string& picture, WallpaperStyle style = WallpaperStyle::centred);
std::string wallpaper(); // "" if there is none

#pragma GCC visibility pop
