/*
 * Finds the special folders and converts between paths and ItemIdLists. An empty list stands for
 * the home folder, Computer leads to volumes, and Trash leads to the user's trash or, with a
 * volume behind it, to that of a disk. SHParseDisplayName chooses one of these starts and appends
 * the remaining names, and SHGetPathFromIDList walks the elements back to a path, so a new kind of
 * start has to be added to both.
 */
#include "platform/shell/special_folders.h"

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/base/text.h"
#include "platform/shell/trash.h"
#include "platform/shell/volumes.h"

namespace {
// Reads the user's choice from the file user-dirs.dirs, which has lines like XDG_PICTURES_DIR="$HOME/Pictures".
std::string userFolder(std::string_view key, const char* usual) {
    const std::string home = homeFolder();
    const char* config = std::getenv("XDG_CONFIG_HOME");
    // A relative XDG_CONFIG_HOME is ignored, since its meaning would depend on the current folder.
    std::string folder = config && path::isAbsolute(config) ? config : path::join(home, ".config");
    std::string text = readTextFile(path::join(folder, "user-dirs.dirs")).valueOr({});
    std::string_view rest = text;
    while (!rest.empty()) {
        size_t end = std::min(rest.find('\n'), rest.size());
        std::string_view line = trimText(rest.substr(0, end));
        // The last line may lack a line break, and remove_prefix must not go beyond the end.
        rest.remove_prefix(std::min(end + 1, rest.size()));
        if (!line.starts_with(key) || !line.substr(key.size()).starts_with("=\"") || !line.ends_with('"')) continue;
        std::string value(line.substr(key.size() + 2));
        // In a line that ends right after the opening quote, that quote also passes as the closing
        // one. The value is then empty, and pop_back would be undefined.
        if (!value.empty()) value.pop_back();
        if (value.starts_with("$HOME")) value.replace(0, 5, home);
        if (path::isAbsolute(value)) return path::normalized(value);
    }
    return path::join(home, usual);
}

// Mounts can be nested, so the longest matching path wins: with mounts at /media and /media/disk,
// /media/disk/a belongs to the latter. Without a match it is "/".
std::string longestVolume(const std::string& path) {
    std::string best = "/";
    for (const Mount& mount : mounts())
        if (mount.path.size() > best.size() && path::isWithin(path, mount.path) && isForPeople(mount))
            best = mount.path;
    return best;
}
} // namespace

std::string SHGetSpecialFolderPath(SpecialFolder folder) {
    switch (folder) {
    case CSIDL_DESKTOP: return homeFolder();
    case CSIDL_PERSONAL: return userFolder("XDG_DOCUMENTS_DIR", "Documents");
    case CSIDL_MYPICTURES: return userFolder("XDG_PICTURES_DIR", "Pictures");
    case CSIDL_DOWNLOADS: return userFolder("XDG_DOWNLOAD_DIR", "Downloads");
    case CSIDL_APPDATA: return userDataFolder();
    case CSIDL_BITBUCKET: return path::join(userDataFolder(), "Trash/files");
    case CSIDL_DRIVES: return {};
    }
    return {};
}

// The computer and the home folder have fixed lists. The others are parsed from their paths and
// give nullopt if the folder doesn't exist.
std::optional<ItemIdList> SHGetSpecialFolderLocation(SpecialFolder folder) {
    if (folder == CSIDL_DRIVES) return ItemIdList({ItemKind::Computer, {}});
    if (folder == CSIDL_DESKTOP) return ItemIdList();
    return SHParseDisplayName(SHGetSpecialFolderPath(folder));
}

std::string SHGetPathFromIDList(const ItemIdList& place) {
    std::string result = homeFolder();
    std::optional<ItemKind> before;
    for (ItemId element : place.elements()) {
        // Names may follow anything but the computer, even nothing, which means the home folder.
        // Volumes need the computer or the trash before them, and those two can only come first.
        bool fits = element.kind == ItemKind::Name     ? before != ItemKind::Computer
                    : element.kind == ItemKind::Volume ? before == ItemKind::Computer || before == ItemKind::Trash
                                                       : !before;
        if (!fits) return {};
        switch (element.kind) {
        case ItemKind::Name: result = path::join(result, element.text); break;
        case ItemKind::Computer: result.clear(); break;
        case ItemKind::Volume:
            result = before == ItemKind::Trash ? trashOfDisk(std::string(element.text)) : std::string(element.text);
            if (result.empty()) return {};
            break;
        case ItemKind::Trash: result = SHGetSpecialFolderPath(CSIDL_BITBUCKET); break;
        }
        before = element.kind;
    }
    return result;
}

std::optional<ItemIdList> SHParseDisplayName(const std::string& path) {
    if (path.empty() || isOutOfReach(path) || !(fileExists(path) || folderExists(path) || fileInfo(path)))
        return std::nullopt;
    const std::string full = path::normalized(path), home = homeFolder();
    ItemIdList place;
    std::string start = SHGetSpecialFolderPath(CSIDL_BITBUCKET);
    // The trash is tested before the home folder, because it usually lies inside it and its files
    // would else get a list of plain names.
    if (path::isWithin(full, start)) {
        place = ItemIdList({ItemKind::Trash, {}});
    } else if (const std::string disk = diskOfTrash(full); !disk.empty()) {
        start = trashOfDisk(disk);
        place = ItemIdList({ItemKind::Trash, {}}) + ItemIdList({ItemKind::Volume, disk});
    } else if (home != "/" && path::isWithin(full, home)) {
        start = home;
    } else {
        start = longestVolume(full);
        place = ItemIdList({ItemKind::Computer, {}}) + ItemIdList({ItemKind::Volume, start});
    }
    std::string_view rest = std::string_view(full).substr(start.size());
    while (!rest.empty()) {
        size_t end = std::min(rest.find('/'), rest.size());
        // Empty parts are skipped, because the rest begins with a slash after a start like
        // /media/disk but not after "/". Both "/a/b" and "a/b" give a and b.
        if (end > 0) place = place + ItemIdList({ItemKind::Name, rest.substr(0, end)});
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return place;
}
