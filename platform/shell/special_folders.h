// Special folders of the namespace, and the conversion between ItemIdLists and paths.
#pragma once

#include <optional>
#include <string>

#include "platform/shell/item_id_list.h"

#pragma GCC visibility push(default)

enum SpecialFolder : int {
    CSIDL_DESKTOP = 0, // the user's home folder
    CSIDL_PERSONAL = 5,
    CSIDL_BITBUCKET = 10, // the files in the user's trash
    CSIDL_DRIVES = 17,    // has no path
    CSIDL_APPDATA = 26,   // for the settings and data of programs
    CSIDL_MYPICTURES = 39,
    CSIDL_DOWNLOADS = 100,
};

// Returns "" if there is no such folder. Doesn't create folders.
std::string SHGetSpecialFolderPath(SpecialFolder folder);
std::optional<ItemIdList> SHGetSpecialFolderLocation(SpecialFolder folder);

std::string SHGetPathFromIDList(const ItemIdList& place); // Returns "" for the computer and for places without a path.
// Returns the list of an existing file or folder. It begins at the home folder if the file is in there, otherwise with
// the volume.
std::optional<ItemIdList> SHParseDisplayName(const std::string& path);

#pragma GCC visibility pop
