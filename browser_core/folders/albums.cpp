/*
 * Creates albums, recognises them and keeps the mark that tells whether one is being filled. The
 * data file decides both: its presence makes a folder an album, and one key in it holds the mark.
 * createAlbum() therefore deletes this file again if the icon can't be copied, while failures to
 * set attributes or to write the shell's file don't count.
 */
#include "browser_core/folders/albums.h"

#include "platform/base/file.h"
#include "platform/base/ini_file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"

namespace {
constexpr char dataName[] = "_@KpxAlbumData.kpx", iconName[] = "_@KpxAlbum.ico", shellName[] = "desktop.ini";
constexpr char section[] = "Attributes", fillKey[] = "SearchResultMode";
constexpr DWORD unseen = FILE_ATTRIBUTE_HIDDEN | FILE_ATTRIBUTE_SYSTEM;

bool writeUnseen(const std::string& file, std::string_view text) {
    if (!replaceFile(file, text)) return false;
    (void)setFileAttributes(file, unseen); // fails on disks that don't store attributes
    return true;
}
} // namespace

// Only the data file counts, since not every disk stores the read-only attribute.
AlbumState albumState(const std::string& folder) {
    const std::string data = path::join(folder, dataName);
    // A root never counts as an album, even if it contains a data file.
    if (folder.empty() || path::isRoot(folder) || !fileExists(data)) return {};
    // A data file without the key reads as 0, so its album counts as filled.
    return {true, GetPrivateProfileInt(section, fillKey, 0, data) != 0};
}

// Writing to a missing INI file would create it and so turn an ordinary folder into an album,
// hence the check.
void setBeingFilled(const std::string& album, bool on) {
    if (albumState(album).isAlbum)
        (void)WritePrivateProfileString(section, fillKey, on ? "1" : "0", path::join(album, dataName));
}

bool createAlbum(const std::string& folder, bool isBeingFilled) {
    if (!createFolders(folder)) return false;
    const std::string icon = path::join(folder, iconName), data = path::join(folder, dataName);
    if (!writeUnseen(data, std::string("[Attributes]\r\nSearchResultMode=") + (isBeingFilled ? "1" : "0") + "\r\n") ||
        !copyFile(path::join(programFolder(), iconName), icon, Existing::replace)) {
        (void)deleteFile(data);
        (void)removeFolder(folder);
        return false;
    }
    (void)setFileAttributes(icon, unseen);
    // Only used by other programs.
    (void)writeUnseen(path::join(folder, shellName), "[.ShellClassInfo]\r\nIconFile=_@KpxAlbum.ico\r\nIconIndex=0\r\n"
                                                     "InfoTip=Kavex Pictorium Album");
    (void)setFileAttributes(folder, FILE_ATTRIBUTE_READONLY);
    return true;
}
