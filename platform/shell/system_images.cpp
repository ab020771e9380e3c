// The system image lists, drawn from the platform's pictures in the colours of the theme.
#include <algorithm>

#include "Platform_shell_ids.h"
#include "platform/graphics/scale.h"
#include "platform/shell/file_kinds.h"
#include "platform/shell/file_types.h"
#include "platform/shell/shell_items.h"
#include "platform/shell/special_folders.h"
#include "platform/windows/icon.h"
#include "platform/windows/image_list.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"
#include "platform/windows/theme.h"

namespace {
constexpr int iconCount = int(FileIcon::Count);
// Pictures are loaded as the first number plus the FileIcon value, so each size needs one number
// per icon without gaps. A new icon must be added to all three ranges.
static_assert(Platform_ids::ProgramSmall - Platform_ids::FileSmall == iconCount - 1);
static_assert(Platform_ids::ProgramLarge - Platform_ids::FileLarge == iconCount - 1);
static_assert(Platform_ids::ProgramHuge - Platform_ids::FileHuge == iconCount - 1);

// Holds the icons in one size and redraws them when asked for after a change of the theme's
// colours. The handle stays the same, so callers can keep it.
class SystemImages {
public:
    SystemImages(int size, UINT firstPicture)
        : list(ImageList_Create(px(size), px(size), ILC_COLOR32, iconCount, 0))
        , firstPicture(firstPicture) {}

    HIMAGELIST current() {
        const COLORREF now[] = {themeColor(Color::Icon), themeColor(Color::Folder)};
        if (now[0] == drawn[0] && now[1] == drawn[1]) return list;
        const bool isNew = ImageList_GetImageCount(list) == 0;
        for (int i = 0; i < iconCount; ++i) {
            HICON icon = LoadIcon(platformResources(), firstPicture + UINT(i));
            // The first time -1 appends the pictures. Later ones replace those at the same index,
            // so indexes given out in iIcon remain valid.
            ImageList_ReplaceIcon(list, isNew ? -1 : i, icon);
            DestroyIcon(icon);
        }
        drawn[0] = now[0];
        drawn[1] = now[1];
        return list;
    }

private:
    HIMAGELIST list;
    UINT firstPicture;
    // No theme colour equals CLR_INVALID, so the first call always draws.
    COLORREF drawn[2] = {CLR_INVALID, CLR_INVALID};
};

// Writes just the fields that the flags ask for and leaves the others untouched. SHGFI_OPENICON
// has an effect only together with SHGFI_SYSICONINDEX.
bool fill(const Result<ShellItem>& item, SHFILEINFO* info, UINT flags) {
    if (!item || !info) return false;
    if (flags & SHGFI_DISPLAYNAME) info->szDisplayName = item->name;
    if (flags & SHGFI_TYPENAME) info->szTypeName = item->typeName;
    if (flags & SHGFI_SYSICONINDEX) info->iIcon = flags & SHGFI_OPENICON ? item->openIcon : item->icon;
    return true;
}
} // namespace

HIMAGELIST systemImageList(int size) {
    static SystemImages lists[] = {
        {16, Platform_ids::FileSmall}, {32, Platform_ids::FileLarge}, {48, Platform_ids::FileHuge}};
    // The size is an index from 0 to 2, not a number of pixels. Values outside are clamped, so 5
    // gives the 48 pixel list.
    return lists[std::clamp(size, 0, 2)].current();
}

bool SHGetFileInfo(const ItemIdList& place, SHFILEINFO* info, UINT flags) {
    return fill(shellItem(place), info, flags);
}

bool SHGetFileInfo(const std::string& path, SHFILEINFO* info, UINT flags) {
    auto place = SHParseDisplayName(path);
    return place && SHGetFileInfo(*place, info, flags);
}
