// A trash consists of two folders: files are stored in "files" under a free name, and a note with the same name in
// "info" contains their original path.
#include "platform/shell/trash.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>

#include "platform/base/file_attributes.h"
#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/real_path.h"
#include "platform/base/replace_file.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/objects/uri_list.h"
#include "platform/shell/companions.h"
#include "platform/shell/file_operation.h"
#include "platform/shell/folder_tree.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/volumes.h"

namespace {
struct TrashCan {
    std::string folder;
    std::string top; // paths in notes are relative to it; "" = they are absolute
};

bool makePrivate(const std::string& folder) {
    struct stat status;
    const bool isNew = lstat(folder.c_str(), &status) != 0;
    if (isNew && (!createFolders(path::parent(folder)) || mkdir(folder.c_str(), 0700) != 0)) return false;
    // Another user could have created the folder, to read or redirect the deleted files.
    if (lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == getuid()) return true;
    if (isNew) (void)removeFolder(folder); // on some disks, even new folders belong to somebody else
    return false;
}

// rename() works only within a mount and a device. A device can be mounted twice, and a mount can contain several
// devices.
struct RenameArea {
    uint64_t mount = 0; // 0 in kernels before 5.8
    uint32_t major = 0, minor = 0;
    bool operator==(const RenameArea&) const = default;
};

// For folders only: on overlay file systems, files return the device number of the layer below.
RenameArea areaOf(const std::string& folder) {
    struct statx status = {};
    if (statx(AT_FDCWD, folder.c_str(), 0, STATX_MNT_ID, &status) != 0) return {};
    return {status.stx_mnt_id, status.stx_dev_major, status.stx_dev_minor};
}

std::string topOfVolume(const std::string& folder) {
    std::string top = folder;
    while (!path::isRoot(top) && areaOf(path::parent(top)) == areaOf(top))
        top = path::parent(top);
    return top;
}

Result<TrashCan> trashFor(const std::string& file) {
    const std::string own = path::join(userDataFolder(), "Trash"), folder = path::parent(file);
    // CSIDL_BITBUCKET, where the trash of all disks is shown, needs the folder "files".
    const bool hasOwn = makePrivate(own) && makePrivate(path::join(own, "files"));
    if (hasOwn && areaOf(own) == areaOf(folder)) return TrashCan{own, {}};
    std::string top = topOfVolume(folder), user = std::to_string(getuid());
    const Error none{EROFS, "There is no trash on the volume of " + file};
    // A part of a disk with a device number of its own, such as a subvolume of btrfs. Nobody would find a trash there:
    // desktops and disksWithTrash() look for it at mount points only.
    if (!path::isRoot(top) && !isMountPoint(top)) return none;
    struct stat status;
    // The administrator may have created a common trash, which is safe only with the sticky bit.
    std::string common = path::join(top, ".Trash");
    if (lstat(common.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_mode & S_ISVTX &&
        makePrivate(path::join(common, user)))
        return TrashCan{path::join(common, user), top};
    std::string ownOnVolume = path::join(top, ".Trash-" + user);
    if (makePrivate(ownOnVolume)) return TrashCan{ownOnVolume, top};
    return none;
}

// In the order of preference.
std::array<std::string, 2> trashNames() {
    const std::string user = std::to_string(getuid());
    return {"/.Trash/" + user + "/files", "/.Trash-" + user + "/files"};
}

std::string noteOf(const std::string& stored) {
    return path::join(path::parent(path::parent(stored)), "info/" + path::fileName(stored) + ".trashinfo");
}

std::string valueIn(const std::string& note, std::string_view key) {
    const size_t start = note.find(key);
    return start == note.npos ? "" : note.substr(start + key.size(), note.find('\n', start + 1) - start - key.size());
}

constexpr std::string_view aloneMark = "\nX-Alone="; // stores TrashedFile::isAlone; other desktops ignore this line

std::string noteText(const std::string& file, const TrashCan& can, const std::string& date, bool isAlone) {
    std::string told = can.top.empty() ? file : file.substr(path::withSeparator(can.top).size());
    std::string address = uriList({&told, 1}, "").substr(sizeof "file://" - 1);
    return "[Trash Info]\nPath=" + address + "\nDeletionDate=" + date + (isAlone ? std::string(aloneMark) + "1" : "") +
           "\n";
}

// Follows the links to the file's folder, because they may lead to another disk, but not the file itself.
std::string realPlace(const std::string& path) {
    return path::join(realPath(path::parent(path)), path::fileName(path));
}

Result<TrashedFile> throwAway(const std::string& path, bool isAlone) {
    const std::string file = realPlace(path);
    if (auto status = fileStatus(file); !status) return status.error();
    auto can = trashFor(file);
    if (!can) return can.error();
    const std::string files = path::join(can->folder, "files"), notes = path::join(can->folder, "info");
    if (path::isWithin(can->folder, file)) return systemError("throw away", path, ELOOP);
    if (!makePrivate(files) || !makePrivate(notes)) return systemError("make", can->folder, errno);

    const std::string name = path::baseName(file), extension = path::extension(file);
    const std::string date = formatDate(GetLocalTime(), "yyyy-MM-dd'T'HH:mm:ss");
    for (int number = 1;; ++number) {
        std::string free = number == 1 ? name + extension : name + "." + std::to_string(number) + extension;
        TrashedFile result{file, path::join(files, free), path::join(notes, free + ".trashinfo"), date, isAlone};
        auto note = File::open(result.note, FileMode::createNew); // reserves the name, also for other programs
        if (!note && note.error().code == EEXIST) continue;
        if (!note) return note.error();
        Result<void> done = note->write(noteText(file, *can, date, isAlone));
        if (done) done = note->close();
        if (done) done = renameWithoutReplacing(file, result.stored);
        if (done) return result;
        (void)deleteFile(result.note);
        if (done.error().code != EEXIST) return done.error();
    }
}
} // namespace

Result<TrashedFile> moveToTrash(const std::string& path) { return throwAway(path, false); }

bool hasTrashFor(const std::string& path) {
    const auto can = trashFor(realPlace(path));
    struct statvfs disk;
    if (!can || statvfs(can->folder.c_str(), &disk) != 0) return false;
    return disk.f_bavail > 0 || disk.f_blocks == 0; // some network disks don't tell their size
}

std::optional<TrashedFile> putAside(const std::string& path) {
    if (!fileStatus(path)) return std::nullopt;
    if (auto thrown = throwAway(path, true)) return std::move(*thrown);
    (void)renameWithoutReplacing(path, freeNameBeside(path));
    return std::nullopt;
}

std::optional<TrashedFile> findInTrash(const std::string& stored) {
    const std::string note = noteOf(stored), text = readTextFile(note, 64 << 10).valueOr({});
    const std::string place = valueIn(text, "\nPath=");
    if (place.empty()) return std::nullopt;
    const bool isFull = place.starts_with('/');
    auto paths = pathsInUriList((isFull ? "file://" : "file:///") + place);
    if (paths.empty()) return std::nullopt;
    const std::string top = isFull ? "/" : topOfVolume(path::parent(path::parent(stored)));
    return TrashedFile{path::join(top, paths[0].substr(1)), stored, note, valueIn(text, "\nDeletionDate="),
                       text.find(aloneMark) != text.npos};
}

Result<void> restoreFromTrash(const TrashedFile& file) {
    if (auto above = createFolders(path::parent(file.original)); !above) return above;
    if (auto back = renameWithoutReplacing(file.stored, file.original); !back) return back;
    (void)deleteFile(file.note); // if this fails, desktops ignore the note, since its file is missing
    return {};
}

static std::atomic<SoundNameReader> soundNameReader = nullptr;

void setSoundNameReader(SoundNameReader reader) { soundNameReader = reader; }

std::optional<std::string> soundNameOf(const std::string& picture, const std::string& place) {
    const SoundNameReader reader = soundNameReader;
    return reader ? reader(picture, place) : std::string();
}

const ThrownNames::Listing& ThrownNames::listingOf(const TrashedFile& file) {
    const std::string folder = path::parent(file.stored);
    const auto [place, isNew] = listings.try_emplace(folder);
    Listing& listing = place->second;
    if (isNew)
        for (const std::string& name : namesIn(folder).valueOr({})) {
            listing.names.emplace(lowerText(name), name);
            listing.hasSounds |= path::hasExtension(name, soundEnding);
        }
    return listing;
}

std::vector<TrashedFile> ThrownNames::namedLike(const TrashedFile& file, const std::string& name) {
    const std::string start = lowerText(path::baseName(name)) + ".";
    const auto& names = listingOf(file).names;
    std::vector<TrashedFile> found;
    for (auto each = names.lower_bound(start); each != names.end() && each->first.starts_with(start); ++each) {
        const std::string stored = path::join(path::parent(file.stored), each->second);
        auto thrown = stored == file.stored ? std::nullopt : findInTrash(stored);
        if (thrown && !thrown->isAlone && path::parent(thrown->original) == path::parent(file.original))
            found.push_back(std::move(*thrown));
    }
    return found;
}

std::vector<TrashedFile> ThrownNames::fromFolderOf(const TrashedFile& file) {
    std::vector<TrashedFile> found;
    for (const auto& [lower, name] : listingOf(file).names) {
        auto thrown = findInTrash(path::join(path::parent(file.stored), name));
        if (thrown && path::parent(thrown->original) == path::parent(file.original))
            found.push_back(std::move(*thrown));
    }
    return found;
}

std::vector<TrashedFile> ThrownNames::sideFiles(const TrashedFile& file) {
    const std::vector<TrashedFile> alike = namedLike(file, path::fileName(file.original));
    // True if `other` was deleted together with the file, and not with a later file of the same name.
    const auto wentWithIt = [&](const TrashedFile& other) {
        return other.date >= file.date && std::ranges::none_of(alike, [&](const TrashedFile& later) {
                   return later.original == file.original && later.date > file.date && later.date <= other.date;
               });
    };
    std::vector<TrashedFile> found;
    std::string place = file.stored;
    for (const Companion& companion : companions)
        for (const TrashedFile& other : alike) {
            if (other.original != file.original + companion.ending || !wentWithIt(other)) continue;
            found.push_back(other);
            if (path::hasExtension(other.original, cameraDataEnding)) place = path::withExtension(other.stored, "");
        }
    std::ranges::copy_if(soundsNamedBy(file, place), std::back_inserter(found), wentWithIt);
    return found;
}

std::vector<TrashedFile> ThrownNames::soundsNamedBy(const TrashedFile& file, const std::string& place) {
    if (!listingOf(file).hasSounds) return {};
    const auto named = soundNameOf(file.stored, place);
    if (!named) return {};
    for (const std::string& name : {*named, path::baseName(file.original) + soundEnding}) {
        std::vector<TrashedFile> found =
            path::hasExtension(name, soundEnding) ? namedLike(file, name) : std::vector<TrashedFile>();
        std::erase_if(found,
                      [&](const TrashedFile& other) { return !equalNoCase(path::fileName(other.original), name); });
        if (!found.empty()) return found;
    }
    return {};
}

void keepNote(const TrashedFile& file, const std::string& stored) {
    const std::string note = noteOf(stored);
    // The note stays unchanged, because its path may be relative to the disk.
    if (path::parent(note) == path::parent(file.note)) {
        (void)std::rename(file.note.c_str(), note.c_str());
    } else if (makePrivate(path::parent(note)) &&
               replaceFile(note, noteText(file.original, {}, file.date, file.isAlone))) {
        (void)deleteFile(file.note);
    }
}

// ---- the trash of other disks ---------------------------------------------------------------------------------------

std::string trashOfDisk(const std::string& disk) {
    for (const std::string& name : trashNames())
        if (const std::string files = path::normalized(disk + name); folderExists(files)) return files;
    return {};
}

std::vector<std::string> disksWithTrash() {
    std::vector<std::string> disks;
    const std::vector<std::string> silent = silentMounts();
    for (const Mount& mount : mounts())
        if (mount.fileSystem != "autofs" && !isBelowAny(mount.path, silent) && !trashOfDisk(mount.path).empty())
            disks.push_back(mount.path);
    std::ranges::sort(disks);
    disks.erase(std::ranges::unique(disks).begin(), disks.end()); // a disk may be mounted above another one
    return disks;
}

std::string diskOfTrash(const std::string& path) {
    for (const std::string& name : trashNames()) {
        const size_t at = path.find(name);
        if (at == path.npos) continue;
        const std::string disk = at == 0 ? "/" : path.substr(0, at);
        if (const std::string files = trashOfDisk(disk); !files.empty() && path::isWithin(path, files)) return disk;
    }
    return {};
}

bool isTrashFolder(const std::string& path) {
    const std::string name = path::fileName(path);
    const std::string_view user = name.starts_with(".Trash-") ? std::string_view(name).substr(7) : "";
    const bool isOfUser = !user.empty() && user.find_first_not_of("0123456789") == user.npos;
    return isOfUser || name == ".Trash" || path == path::parent(SHGetSpecialFolderPath(CSIDL_BITBUCKET));
}

bool hasTrash() {
    const std::string own = SHGetSpecialFolderPath(CSIDL_BITBUCKET);
    return folderExists(own) || (!disksWithTrash().empty() && makePrivate(path::parent(own)) && makePrivate(own));
}

bool isInTrash(const std::string& path) {
    const std::string own = SHGetSpecialFolderPath(CSIDL_BITBUCKET), full = path::normalized(path);
    if (path::isWithin(full, own)) return full != own;
    const std::string disk = diskOfTrash(full);
    return !disk.empty() && full != trashOfDisk(disk);
}

bool liesInTrash(const std::string& path) { return isInTrash(path) && !isInTrash(path::parent(path)); }
