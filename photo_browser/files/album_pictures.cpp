#include "photo_browser/files/album_pictures.h"

#include <map>
#include <set>

#include "browser_core/folders.h"
#include "photo_browser/base/application.h"
#include "platform/base/file.h"
#include "platform/base/folder_entries.h"
#include "platform/base/path.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/file_operation.h"

namespace {
bool isLink(const std::string& file) { return path::hasExtension(file, ".lnk"); }

void addPicture(const std::string& entry, const std::string& folder, AlbumPictures& pictures) {
    const auto link = readShellLink(entry);
    // If the picture is missing, the operation reports that.
    const std::string picture = resolveShellLink(entry).value_or(link ? link->target : entry);
    pictures.sources.push_back(picture);
    pictures.targets.push_back(path::join(folder, nameForCopy(entry, picture)));
}

void addAlbum(const std::string& album, const std::string& folder, AlbumPictures& pictures) {
    (void)createFolders(folder); // if this fails, so does copying the pictures, which reports it
    (void)forEachEntry(album, [&](const char* name, EntryKind kind) {
        const std::string file = path::join(album, name);
        if (kind == EntryKind::Folder) return addAlbum(file, path::join(folder, name), pictures);
        if (isLink(file)) return addPicture(file, folder, pictures);
        if (IsAlbumData(name)) return;
        pictures.sources.push_back(file);
        pictures.targets.push_back(path::join(folder, name));
    });
}
} // namespace

bool IsAlbum(const std::string& path) {
    const KpxFolder folder = KpxFolderOpenFromPath(GetApplicationState().cache, path.c_str());
    const bool result = KpxFolderIsAlbum(folder, nullptr);
    KpxFolderClose(folder, false);
    return result;
}

bool IsAlbumData(std::string_view name) { return name.starts_with("_@Kpx") || name == "desktop.ini"; }

bool IsAlbumEntry(const std::string& file) { return isLink(file) && IsAlbum(path::parent(file)); }

AlbumPictures TakePicturesOfAlbums(std::vector<std::string>& files, const std::string& folder) {
    AlbumPictures pictures;
    // Each source folder is examined once, since it can contain many of the files and be on a slow disk.
    struct Source {
        bool isAlbum;
        std::set<std::string> folders; // if it is on another disk
    };
    std::map<std::string, Source> sources;
    const auto sourceOf = [&](const std::string& file) -> const Source& {
        const std::string place = path::parent(file);
        const auto [known, isNew] = sources.try_emplace(place);
        Source& source = known->second;
        if (isNew) source.isAlbum = IsAlbum(place);
        if (isNew && !path::sameVolume(place, folder))
            (void)forEachEntry(place, [&](const char* name, EntryKind kind) {
                if (kind == EntryKind::Folder) source.folders.insert(name);
            });
        return source;
    };
    std::erase_if(files, [&](const std::string& file) {
        const std::string name = path::fileName(file);
        const Source& source = sourceOf(file);
        const bool isEntry = source.isAlbum && isLink(file);
        const bool isAlbum = source.folders.contains(name) && IsAlbum(file);
        if (isEntry) addPicture(file, folder, pictures);
        if (isAlbum) addAlbum(file, freeNameBeside(path::join(folder, name)), pictures);
        return isEntry || isAlbum;
    });
    return pictures;
}
