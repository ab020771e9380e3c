/*
 * Turns one element of an item list into a ShellItem with path, name, type, icon, times and a hint
 * whether a tree can open it. makeShellItem derives the path from the element's kind, asks the
 * ServerList for the file information, swaps in the target's information for a link, and then
 * fills the item as a file or as a folder. The order matters, since what belongs to the link
 * itself has to be taken before that swap. The home folder and the computer are built separately
 * and don't fail.
 */
#include "platform/shell/shell_items.h"

#include <dirent.h>
#include <sys/stat.h>

#include <memory>

#include "Platform_shell_ids.h"
#include "platform/base/file.h"
#include "platform/base/ini_file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/file_kinds.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/trash.h"
#include "platform/shell/volumes.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

namespace {
// Hidden folders don't count: a tree would show an arrow for folders that it never lists.
bool hasFolders(const std::string& folder) {
    // A folder that can't be opened gives a null pointer, for which unique_ptr doesn't call
    // closedir. The loop then ends at once and the answer is false.
    std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.c_str()), closedir);
    // If the link count says that there are no sub-folders, only links to folders can be left. They aren't worth
    // reading thousands of names.
    constexpr size_t worthLooking = 500;
    struct stat own;
    // Many file systems count one link for the folder's name, one for its "." and one for the ".."
    // of each sub-folder, so 2 means none. Other counts prove nothing, and all names are read.
    const bool countsNone = entries && fstat(dirfd(entries.get()), &own) == 0 && own.st_nlink == 2;
    ServerList listed;
    size_t questions = 0;
    for (size_t seen = 0; dirent* entry = entries ? readdir(entries.get()) : nullptr; ++seen) {
        if (countsNone && seen > worthLooking) break;
        if (entry->d_name[0] == '.') continue;
        if (entry->d_type == DT_DIR) return true;
        if (entry->d_type != DT_LNK && entry->d_type != DT_UNKNOWN) continue;
        // The mounts of servers don't list what an entry is. Asking for hundreds of photographs takes seconds, and
        // folders don't have such names.
        if (entry->d_type == DT_UNKNOWN && isPicture(entry->d_name)) continue;
        // Raw files may have hundreds of texts beside them.
        if (questions++ == ServerList::mostQuestions) listed = ServerList(folder);
        if (listed.info(path::join(folder, entry->d_name)).valueOr({}).isFolder()) return true;
    }
    return false;
}

// Folders with their own icon are marked read-only and contain a desktop.ini that names it.
bool hasOwnIcon(const std::string& folder, DWORD attributes) {
    // The attribute is tested first, so that ordinary folders don't cost an attempt to open a
    // file.
    if (!(attributes & FILE_ATTRIBUTE_READONLY)) return false;
    std::string text = readTextFile(path::join(folder, "desktop.ini"), 64 << 10).valueOr({});
    // The line break in front keeps the key from matching inside another one. It also means that a
    // key on the very first line isn't found.
    return findNoCase(text, "\nIconFile=") != text.npos;
}

FileIcon iconOfVolume(const std::string& path) {
    switch (GetDriveType(path)) {
    case DRIVE_REMOVABLE: // cameras store all pictures in this folder
        return path::findInFolder(path, "DCIM").empty() ? FileIcon::RemovableDisk : FileIcon::CameraCard;
    case DRIVE_REMOTE: return FileIcon::NetworkFolder;
    case DRIVE_CDROM: return FileIcon::Disc;
    default: return FileIcon::Disk;
    }
}

std::string nameOfVolume(const std::string& path) {
    if (path == "/") return LoadString(platformResources(), Platform_ids::FileSystemText);
    for (const Volume& volume : mountedVolumes())
        if (volume.path == path) return volume.name;
    return displayText(path::fileName(path));
}

// The FileIcon value is also the index in the system image lists, which are filled in that order.
void describeFolder(ShellItem& item, FileIcon icon) {
    item.isFolder = true;
    item.icon = item.openIcon = int(icon);
    item.typeName = folderTypeName(icon);
}

void describeFile(ShellItem& item, const std::string& name) {
    FileKind kind = kindOfName(name);
    item.typeName = kind.typeName;
    item.icon = item.openIcon = int(kind.icon);
}

ShellItem computerItem() {
    ShellItem item;
    describeFolder(item, FileIcon::Computer);
    item.name = item.typeName;
    item.hasSubFolders = true;
    return item;
}

void takeTimes(ShellItem& item, const FileInfo& info) {
    item.size = info.size;
    item.written = info.written;
    item.accessed = info.accessed;
    item.created = info.created;
}
} // namespace

Result<ShellItem> makeShellItem(const std::string& folder, ItemId element, const ServerList& listed) {
    ShellItem item;
    if (element.kind == ItemKind::Computer) {
        item = computerItem();
        item.id = ItemIdList(element);
        return item;
    }
    const std::string volume(element.kind == ItemKind::Volume ? element.text : "");
    // A volume means two places: below the computer, where folder is empty, its own path, and
    // below the trash the trash folder of that disk.
    item.path = element.kind == ItemKind::Name     ? path::join(folder, element.text)
                : element.kind == ItemKind::Volume ? (folder.empty() ? volume : trashOfDisk(volume))
                                                   : SHGetSpecialFolderPath(CSIDL_BITBUCKET);
    auto info = listed.info(item.path);
    if (!info) return info.error();
    item.id = ItemIdList(element);
    item.target = item.path;
    // Taken before info is replaced below, so a link keeps its own attributes while size and times
    // come from its target.
    item.attributes = info->attributes;

    if (info->attributes & FILE_ATTRIBUTE_REPARSE_POINT || (!info->isFolder() && isLinkFile(element.text))) {
        auto target = listed.target(item.path);
        // If the target can't be determined or has gone, the item is described as the file it is
        // itself, with isLink unset and target equal to path.
        if (auto found = target ? listed.info(*target) : info; target && found) {
            item.isLink = true;
            item.target = *target;
            info = found;
        }
    }
    takeTimes(item, *info);
    item.name = displayText(element.text);
    if (!info->isFolder()) {
        // A link to a picture gets the type and icon of the picture, but keeps its own name.
        describeFile(item, item.isLink ? item.target : item.name);
        return item;
    }
    // The user's trash can also be opened if it has no folders, because the trash of other disks
    // is listed in it.
    item.hasSubFolders = hasFolders(item.target) || (element.kind == ItemKind::Trash && !disksWithTrash().empty());
    if (element.kind == ItemKind::Name) {
        bool own = hasOwnIcon(item.target, info->attributes);
        describeFolder(item, own ? FileIcon::Album : FileIcon::Folder);
    } else {
        bool isTrash = element.kind == ItemKind::Trash;
        describeFolder(item, isTrash ? FileIcon::Trash : iconOfVolume(volume));
        item.name = isTrash ? item.typeName : nameOfVolume(volume);
    }
    return item;
}

// Missing file information only leaves the times unset, so there is a root to show even if the
// home folder can't be read.
ShellItem desktopItem() {
    ShellItem item;
    item.path = item.target = SHGetSpecialFolderPath(CSIDL_DESKTOP);
    if (auto info = fileInfo(item.path)) takeTimes(item, *info);
    item.attributes = FILE_ATTRIBUTE_DIRECTORY;
    describeFolder(item, FileIcon::Home);
    item.name = LoadString(platformResources(), Platform_ids::HomeText);
    item.hasSubFolders = true;
    return item;
}
