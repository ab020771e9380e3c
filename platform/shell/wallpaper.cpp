// Changes the wallpaper. Some desktops have a program for it; for others, the plug-in changes their settings.
#include <algorithm>
#include <array>
#include <cstdlib>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/process.h"
#include "platform/base/time.h"
#include "platform/shell/associations.h"
#include "platform/shell/desktop_service.h"

namespace {
constexpr uint64_t patience = 5000; // milliseconds

// Runs a program and returns its output.
Result<std::string> tell(const std::string& name, const std::vector<std::string>& arguments) {
    const std::string program = findProgram(name);
    if (program.empty()) return Error{ENOENT, "There is no " + name};
    auto process = Process::start(program, arguments, {.talks = true});
    if (!process) return process.error();
    std::string answer;
    // The limit covers the whole exchange with the program, not each piece of output.
    const uint64_t end = GetTickCount64() + patience;
    const auto done = process->talk({.input = [] { return std::span<const uint8_t>(); },
                                     .output =
                                         [&](std::span<const uint8_t> bytes) {
                                             answer.append(bytes.begin(), bytes.end());
                                             return true;
                                         },
                                     .goesOn = [&] { return GetTickCount64() < end; }});
    if (!done) return done.error();
    // Output counts only if the program reports success; otherwise it is dropped for a general
    // error.
    return process->exitCode() == 0 ? Result<std::string>(answer) : Error{EIO, name + " didn't change the wallpaper"};
}

// The style is an index into the modes, so their order must match WallpaperStyle, and a new style
// needs an entry here. For example, the value 1 gives "--wallpaper-mode=tile".
Result<void> tellFileManager(const std::string& program, const std::string& picture, WallpaperStyle style) {
    constexpr std::array modes = {"center", "tile", "stretch"};
    const auto told =
        tell(program, {"--set-wallpaper=" + picture, std::string("--wallpaper-mode=") + modes[size_t(style)]});
    return told ? Result<void>() : told.error();
}

// Xfce has a separate setting for each screen and workspace.
Result<void> tellXfce(const std::string& picture, WallpaperStyle style) {
    constexpr std::string_view pictureKey = "/last-image";
    // Lists the names of all settings in this channel, one per line.
    const auto settings = tell("xfconf-query", {"-c", "xfce4-desktop", "-l"});
    if (!settings) return settings.error();
    // Stays an error unless at least one picture setting is found and changed.
    Result<void> result = Error{ENOENT, "The desktop has no wallpaper"};
    for (std::string_view rest = *settings; !rest.empty();) {
        const std::string key(rest.substr(0, rest.find('\n')));
        // Also skips the line break. The last line may lack one, hence the limit: for "ab" without
        // a break, 2 characters are removed, not 3.
        rest.remove_prefix(std::min(rest.size(), key.size() + 1));
        if (!key.ends_with(pictureKey)) continue;
        // For a key "/backdrop/screen0/monitor0/workspace0/last-image", this is the part up to
        // "workspace0", below which the style is stored as well.
        const std::string place = key.substr(0, key.size() - pictureKey.size());
        // The styles have the same order there, after "none".
        const std::string number = std::to_string(int(style) + 1);
        // The picture's key was listed, so it exists and can simply be set. The style may not
        // exist yet: "-n" creates it, which requires a type.
        for (const std::vector<std::string>& change :
             {std::vector<std::string>{"-p", key, "-s", picture},
              {"-p", place + "/image-style", "-n", "-t", "int", "-s", number}}) {
            std::vector<std::string> arguments{"-c", "xfce4-desktop"};
            arguments.insert(arguments.end(), change.begin(), change.end());
            // Stops at the first failure; places that were changed before keep the new picture.
            if (const auto told = tell("xfconf-query", arguments); !told) return told.error();
        }
        result = {};
    }
    return result;
}

Result<void> tellPlasma(const std::string& picture, WallpaperStyle) { // Plasma has no option for the style
    const auto told = tell("plasma-apply-wallpaperimage", {picture});
    return told ? Result<void>() : told.error();
}

// These desktops ignore a new picture that has the name of the old one, so this alternates between two copies.
Result<std::string> copyUnderOtherName(const std::string& picture) {
    const std::string ending = path::extension(picture);
    // With the ending ".jpg", the copies end in ".1.jpg" and ".2.jpg", so programs still recognize
    // the format.
    const std::string one = path::withExtension(picture, ".1" + ending),
                      two = path::withExtension(picture, ".2" + ending);
    // A missing file gets the time zero and thus counts as the oldest.
    const auto made = [](const std::string& file) {
        const auto info = fileInfo(file);
        return info ? info->created : FILETIME();
    };
    // At first both are missing and the tie selects ".1". Next time ".2" is still missing, so it
    // is older and gets selected. After that, the earlier one is ".1" again.
    const std::string& older = made(one) <= made(two) ? one : two;
    const auto copied = copyFile(picture, older, Existing::replace);
    return copied ? Result<std::string>(older) : copied.error();
}

using Tell = Result<void>(const std::string& picture, WallpaperStyle style);
// Returns null for desktops that aren't in the table; the callers then use the desktop service.
Tell* programOfDesktop() {
    static constexpr struct {
        const char* desktop;
        Tell* tell;
    } known[] = {
        {"XFCE", tellXfce},
        {"KDE", tellPlasma},
        {"LXDE",
         [](const std::string& picture, WallpaperStyle style) { return tellFileManager("pcmanfm", picture, style); }},
        {"LXQt", [](const std::string& picture,
                    WallpaperStyle style) { return tellFileManager("pcmanfm-qt", picture, style); }},
    };
    const char* const names = std::getenv("XDG_CURRENT_DESKTOP");
    const std::string current = names ? names : "";
    // The variable may list several names separated by colons, so this looks for a part of it, and
    // case matters. If several entries fit, the first in the table wins.
    const auto found =
        std::ranges::find_if(known, [&](auto& each) { return current.find(each.desktop) != current.npos; });
    return found == std::end(known) ? nullptr : found->tell;
}
} // namespace

Result<void> setWallpaper(const std::string& picture, WallpaperStyle style) {
    if (Tell* const told = programOfDesktop()) {
        // Only the programs get a copy. The desktop service below receives the original path.
        const auto copy = copyUnderOtherName(picture);
        return copy ? told(*copy, style) : copy.error();
    }
    DesktopService* service = openDesktopService();
    return service ? service->setWallpaper(picture, style) : Error{ENOENT, "The desktop's libraries are missing"};
}

// Empty if the desktop is changed by a program or its service can't be opened, so callers can't
// tell these cases apart.
std::string wallpaper() {
    // The programs of other desktops can't return the wallpaper.
    DesktopService* service = programOfDesktop() ? nullptr : openDesktopService();
    return service ? service->wallpaper() : "";
}
