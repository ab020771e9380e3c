// What kinds of files there are: their names in the user's language and their icons.
#pragma once

#include <string>

#include "platform/base/types.h"
#include "platform/shell/item_id_list.h"

#pragma GCC visibility push(default)

struct SHFILEINFO {
    int iIcon = -1; // in both system image lists
    std::string szDisplayName, szTypeName;
};
enum FileInfoFlag : UINT {
    SHGFI_DISPLAYNAME = 0x200,
    SHGFI_TYPENAME = 0x400,
    SHGFI_SYSICONINDEX = 0x4000,
    SHGFI_OPENICON = 2,
    SHGFI_SELECTED = 0x10000 // looks the same
};
// False when the place doesn't exist.
bool SHGetFileInfo(const ItemIdList& place, SHFILEINFO* info, UINT flags);
bool SHGetFileInfo(const std::string& path, SHFILEINFO* info, UINT flags);

// The icons of all kinds of files, 16, 32 or 48 wide for size 0, 1 or 2. They belong to the system: never destroy or
// change them. They follow the theme. Main thread only.
HIMAGELIST systemImageList(int size);

#pragma GCC visibility pop
