// The namespace's fixed places, and the way between lists and native paths.
#pragma once

#include <optional>
#include <string>

#include "platform/shell/item_id_list.h"

#pragma GCC visibility push(default)

enum SpecialFolder : int {
    CSIDL_DESKTOP = 0, // the user's home folder
    CSIDL_PERSONAL = 5,
    CSIDL_BITBUCKET = 10, // what lies in the user's own trash
    CSIDL_DRIVES = 17,    // the computer, which has no path
    CSIDL_APPDATA = 26,   // where programs keep what belongs to the user
    CSIDL_MYPICTURES = 39,
    CSIDL_DOWNLOADS = 100,
};

// "" where there is none. Folders are not made here.
std::string SHGetSpecialFolderPath(SpecialFolder folder);
std::optional<ItemIdList> SHGetSpecialFolderLocation(SpecialFolder folder);

std::string SHGetPathFromIDList(const ItemIdList& place); // "" for the computer and for what names no path
// The list of an existing file or folder. Below the home folder it begins there, else with the volume.
std::optional<ItemIdList> SHParseDisplayName(const std::string& path);

#pragma GCC visibility pop
