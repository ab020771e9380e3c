// The names of kinds of files, in the user's language, and their icons.
#pragma once

#include <string>

#include "platform/base/types.h"
#include "platform/shell/item_id_list.h"

#pragma GCC visibility push(default)

struct SHFILEINFO {
    int iIcon = -1; // index in both system image lists
    std::string szDisplayName, szTypeName;
};
enum FileInfoFlag : UINT {
    SHGFI_DISPLAYNAME = 0x200,
    SHGFI_TYPENAME = 0x400,
    SHGFI_SYSICONINDEX = 0x4000,
    SHGFI_OPENICON = 2,
    SHGFI_SELECTED = 0x10000 // has no effect
};
// Returns false if the file or folder doesn't exist.
bool SHGetFileInfo(const ItemIdList& place, SHFILEINFO* info, UINT flags);
bool SHGetFileInfo(const std::string& path, SHFILEINFO* info, UINT flags);

// Icons for all kinds of files. Size 0, 1 or 2: 16, 32 or 48 pixels wide. The lists belong to the system; callers must
// neither destroy nor change them. They are redrawn when the theme changes. Main thread only.
HIMAGELIST systemImageList(int size);

#pragma GCC visibility pop
