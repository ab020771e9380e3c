#include "browser_core/folders/albums.h"

#include "platform/base/file.h"
#include "platform/base/ini_file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"

namespace {
constexpr char dataName[] = "_@KpxAlbumData.kpx", iconName[] = "_@KpxAlbum.ico", shellName[] = "desktop.ini";
constexpr char section[] = "Attributes", fillKey[] = "SearchResultMode";
constexpr DWORD unseen = FILE_ATTRIBUTE_HIDDEN | FILE_ATTRIBUTE_SYSTEM;

void writeUnseen(const std::string& file, std::string_view text) {
    if (replaceFile(file, text)) (void)setFileAttributes(file, unseen); // some disks keep no attributes
}
} // namespace

bool isSideFile(std::string_view name) { return name.starts_with("_@Kpx"); }

// The data file alone decides: not every disk keeps the read-only mark.
AlbumState albumState(const std::string& folder) {
    const std::string data = path::join(folder, dataName);
    if (folder.empty() || path::isRoot(folder) || !fileExists(data)) return {};
    return {true, GetPrivateProfileInt(section, fillKey, 0, data) != 0};
}

void setBeingFilled(const std::string& album, bool on) {
    if (albumState(album).isAlbum)
        (void)WritePrivateProfileString(section, fillKey, on ? "1" : "0", path::join(album, dataName));
}

bool createAlbum(const std::string& folder, bool isBeingFilled) {
    if (!createFolders(folder)) return false;
    const std::string icon = path::join(folder, iconName);
    if (!copyFile(path::join(programFolder(), iconName), icon, Existing::replace)) {
        (void)removeFolder(folder);
        return false;
    }
    (void)setFileAttributes(icon, unseen);
    writeUnseen(path::join(folder, shellName), "[.ShellClassInfo]\r\nIconFile=_@KpxAlbum.ico\r\nIconIndex=0\r\n"
                                               "InfoTip=Kavex Pictorium Album");
    writeUnseen(path::join(folder, dataName),
                std::string("[Attributes]\r\nSearchResultMode=") + (isBeingFilled ? "1" : "0") + "\r\n");
    (void)setFileAttributes(folder, FILE_ATTRIBUTE_READONLY);
    return true;
}
