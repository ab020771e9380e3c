#include "photo_browser/acquisition/card_folders.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <optional>
#include <unordered_set>

#include "browser_core/events.h"
#include "browser_core/formats.h"
#include "imaging/core/formats.h"
#include "imaging/metadata/audio_notes.h"
#include "imaging/metadata/exif_files.h"
#include "photo_browser/files/side_files.h"
#include "platform/base/file.h"
#include "platform/base/folder_entries.h"
#include "platform/base/path.h"
#include "platform/base/same_content.h"
#include "platform/base/text.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/volumes.h"

namespace {
constexpr const char* mediaMasks[] = {"*.jpg", "*.jpeg", "*.tif", "*.avi", "*.mov"};
constexpr int deepest = 16; // limits the search, since damaged file systems can contain endless folders

bool isHidden(std::string_view name) { return name.starts_with('.'); }

bool isLink(const FileInfo& file) { return file.attributes & FILE_ATTRIBUTE_REPARSE_POINT; }

bool isHiddenOn(const std::string& card, const std::string& folder) {
    for (std::string at = folder; at.size() > card.size(); at = path::parent(at))
        if (isHidden(path::fileName(at))) return true;
    return false;
}

// Reading all folders of a phone or of a network disk takes minutes. isFar() is also true for cards whose file system
// is served by a program.
bool isSlow(const std::string& card) { return GetDriveType(card) == DRIVE_REMOTE; }

std::string cameraFolder(const std::string& card) {
    const std::string found = path::findInFolder(card, "DCIM");
    return !found.empty() && folderExists(found) ? found : std::string();
}

// Some cameras store a small picture of each film there.
bool isForPreviews(const std::string& folder) { return lowerText(path::fileName(folder)) == "thmbnl"; }

// Links aren't followed, since they may lead to a parent.
std::string search(const std::string& folder, const std::string& mask, SearchDepth depth, int level) {
    if (isForPreviews(folder)) return {};
    const auto entries = listFolder(folder);
    if (!entries) return {};
    const auto isWanted = [&](const FileInfo& each) {
        return !each.isFolder() && !isHidden(each.name) && path::matches(each.name, mask);
    };
    if (std::ranges::any_of(*entries, isWanted)) return folder;
    if (depth == SearchDepth::Folder || level == deepest) return {};
    for (const FileInfo& each : *entries) {
        if (!each.isFolder() || isHidden(each.name) || each.attributes & FILE_ATTRIBUTE_REPARSE_POINT) continue;
        if (std::string found = search(path::join(folder, each.name), mask, depth, level + 1); !found.empty())
            return found;
    }
    return {};
}

// Returns "photo (1)" for the number 1.
std::string numbered(const std::string& name, int number) {
    return number == 0 ? name : name + " (" + std::to_string(number) + ")";
}

std::string placeOf(const std::string& file, const std::string& folder, int number) {
    return path::join(folder, numbered(path::baseName(file), number) + path::extension(file));
}

// Symbolic links don't count as copies, since they may lead to the original. A smaller file may lack the camera's data.
bool isCopy(const std::string& file, const std::string& original, CopyHas wanted, const std::stop_token& stop) {
    const auto info = fileInfo(file);
    if (!info || info->attributes & FILE_ATTRIBUTE_REPARSE_POINT || path::sameFile(file, original)) return false;
    if (const auto copy = File::open(file)) copy->dropCache(); // after a write error, it may be whole only in memory
    if (haveSameContent(file, original, [&] { return !stop.stop_requested(); })) return true;
    const auto source = fileInfo(original);
    return wanted == CopyHas::SamePicture && source && info->size >= source->size &&
           KblHaveSamePicture(file.c_str(), original.c_str());
}

std::string nameOf(const std::string& file) { return lowerText(path::baseName(file)); }

// Cameras start a new folder from time to time. The user must know the others, too, or their pictures could be lost
// when the card is formatted.
std::vector<std::string> otherCameraFolders(const std::string& folder) {
    const std::string camera = path::parent(folder);
    if (lowerText(path::fileName(camera)) != "dcim") return {};
    std::vector<std::string> others;
    for (const FileInfo& each : listFolder(camera).valueOr({}))
        if (const std::string other = path::join(camera, each.name);
            each.isFolder() && !isHidden(each.name) && other != folder &&
            !FindMediaFolder(other, SearchDepth::Folder).empty())
            others.push_back(other);
    std::ranges::sort(others);
    return others;
}

void countIfLeft(std::string_view name, CardFolder& card) {
    // Cameras don't write these formats, but phones do, for example for pictures of their screen.
    const bool isFromPhone = path::hasExtension(name, ".gif") || path::hasExtension(name, ".png");
    if (isFromPhone || IsFromCamera(name)) ++card.left[upperText(path::extension(name).substr(1))];
}

// The import offers them, also in the camera's other folders. Files aren't read, since there may be thousands.
bool isOffered(const std::string& file) {
    return KBLGetFormatFileNDA(file.c_str()) || KpxGetImageType(file.c_str()) == KpxVideo;
}

// Counts photographs and films in all other folders, so that the user doesn't format the card in the belief that
// everything was imported.
void countInOtherFolders(const std::string& folder, CardFolder& card, const std::stop_token& stop, int level = 0) {
    if (stop.stop_requested() || isForPreviews(folder)) return;
    const bool isNamed = std::ranges::count(card.others, folder);
    (void)forEachEntry(folder, [&](const char* name, EntryKind kind) {
        if (isHidden(name)) return;
        if (kind == EntryKind::Folder && level < deepest)
            countInOtherFolders(path::join(folder, name), card, stop, level + 1);
        if (kind != EntryKind::File || folder == card.path) return;
        if (!isNamed || (card.isOnCard && !isOffered(path::join(folder, name)))) countIfLeft(name, card);
    });
}
} // namespace

std::string FindMediaFolder(const std::string& root, SearchDepth depth) {
    const std::string camera = depth == SearchDepth::Tree ? cameraFolder(root) : std::string();
    const bool isWholeSearched = camera.empty() || !isSlow(root);
    for (const char* mask : mediaMasks)
        for (const std::string& folder : {camera, isWholeSearched ? root : std::string()})
            if (std::string found = folder.empty() ? "" : search(folder, mask, depth, 0); !found.empty()) return found;
    return {};
}

std::string FindCardFolder(const std::string& volume, const std::vector<std::string>& usedBefore) {
    for (const std::string& folder : usedBefore)
        if (path::isWithin(folder, volume) && !isHiddenOn(volume, folder) &&
            !FindMediaFolder(folder, SearchDepth::Folder).empty())
            return folder;
    const std::string found = FindMediaFolder(volume, SearchDepth::Tree);
    return found.empty() ? volume : found;
}

static bool wasInCamera(const std::string& volume) { return !cameraFolder(volume).empty(); }

bool IsCard(const std::string& folder) {
    const auto isHere = [&](const Volume& volume) { return path::sameFile(volume.path, folder); };
    return wasInCamera(folder) ||
           (GetDriveType(folder) == DRIVE_REMOVABLE && std::ranges::any_of(mountedVolumes(), isHere));
}

// The desktop mounts cameras and phones on a cable there, beside servers.
static std::string cableMounts() {
    const char* const runtimeFolder = std::getenv("XDG_RUNTIME_DIR");
    return path::join(runtimeFolder ? runtimeFolder : "/run", "gvfs");
}

static constexpr const char* cableDevices = "mtp:*;gphoto2:*;afc:*";

static std::string storageWithPictures(const std::string& device) {
    if (wasInCamera(device)) return device;
    for (const FileInfo& storage : listFolder(device).valueOr({}))
        if (const std::string folder = path::join(device, storage.name); wasInCamera(folder)) return folder;
    return {};
}

std::string FindCameraOnCable() {
    const std::string mounts = cableMounts();
    if (isOutOfReach(mounts)) return {};
    for (const FileInfo& device : listFolder(mounts, cableDevices).valueOr({}))
        if (const std::string storage = storageWithPictures(path::join(mounts, device.name)); !storage.empty())
            return storage;
    return {};
}

std::string FindCard() {
    std::string card;
    for (const Volume& volume : mountedVolumes())
        if (volume.type == DRIVE_REMOVABLE && (card.empty() || wasInCamera(volume.path) || !wasInCamera(card)))
            card = volume.path; // prefers camera cards, since a USB stick may be connected, too
    if (!card.empty() && wasInCamera(card)) return card;
    const std::string onCable = FindCameraOnCable();
    return onCable.empty() ? card : onCable;
}

// Whether the folder contains the user's home or pictures folder. Such a folder isn't a card, even if it has a copy of
// "DCIM".
static bool isPersonal(const std::string& folder) {
    return path::isWithin(homeFolder(), folder) || path::isWithin(SHGetSpecialFolderPath(CSIDL_MYPICTURES), folder);
}

std::string CardOf(const std::string& folder) {
    for (const Volume& volume : mountedVolumes())
        if (volume.type == DRIVE_REMOVABLE && path::isWithin(folder, volume.path)) return volume.path;
    for (std::string at = folder; !at.empty() && !path::isRoot(at); at = path::parent(at))
        if (lowerText(path::fileName(at)) == "dcim") return isPersonal(path::parent(at)) ? at : path::parent(at);
    return wasInCamera(folder) && !isPersonal(folder) ? folder : std::string();
}

std::string CameraWith(const std::string& folder) {
    for (const Volume& volume : mountedVolumes())
        if (volume.type == DRIVE_REMOVABLE && path::isWithin(folder, volume.path))
            return wasInCamera(volume.path) ? volume.path : std::string();
    const std::string mounts = cableMounts();
    std::string device = folder;
    while (!device.empty() && !path::isRoot(device) && path::parent(device) != mounts)
        device = path::parent(device);
    if (!path::matches(path::fileName(device), cableDevices)) return {};
    const std::string storage = CardOf(folder);
    return storage.empty() ? storageWithPictures(device) : storage;
}

bool LiesOn(const std::string& folder, const std::string& card) {
    for (std::string at = folder; !at.empty(); at = path::parent(at)) {
        if (path::sameFile(at, card)) return true;
        if (path::isRoot(at)) break;
    }
    return false;
}

CardFolder ReadCardFolder(const std::string& path, const std::stop_token& stop) {
    CardFolder folder{path, {}, {}, otherCameraFolders(path), {}, {}};
    for (const FileInfo& each : listFolder(path).valueOr({})) {
        if (each.isFolder() || isHidden(each.name)) continue;
        const std::string file = path::join(path, each.name);
        const int type = KpxGetImageType(file.c_str());
        const bool isPicture = type == KpxBitmap || type == KpxVideo;
        if (isPicture)
            folder.pictures.push_back(file);
        else
            countIfLeft(each.name, folder);
        if (isPicture && !isLink(each)) folder.sizes[file] = each.size;
        if (path::hasExtension(file, ".wav")) folder.notes.push_back(file);
    }
    std::string card = CardOf(path);
    if (card.empty()) card = CameraWith(path); // a phone, whose messengers have folders outside "DCIM"
    folder.isOnCard = !card.empty() && !isSlow(card);
    const std::string counted = folder.isOnCard || card.empty() ? card : cameraFolder(card);
    if (!counted.empty()) countInOtherFolders(counted, folder, stop);
    // Whoever has two cards in the reader may format both afterwards.
    for (const Volume& volume : folder.isOnCard ? mountedVolumes() : std::vector<Volume>()) {
        const std::string camera = volume.type == DRIVE_REMOVABLE ? cameraFolder(volume.path) : std::string();
        CardFolder other;
        if (!camera.empty() && !path::sameFile(volume.path, card)) countInOtherFolders(camera, other, stop);
        if (!other.left.empty()) folder.others.push_back(volume.path);
    }
    return folder;
}

std::string NextFolderOfCamera(const CardFolder& card, const std::set<std::string>& imported, CameraFolders which) {
    const bool isAnyWanted = which == CameraFolders::All && card.isOnCard;
    const auto next = std::ranges::find_if(card.others, [&](const std::string& other) {
        const char first = path::fileName(other)[0];
        if (!equalNoCase(path::fileName(path::parent(other)), "DCIM")) return false; // another card
        return (isAnyWanted ? !imported.contains(other) : other > card.path) && first >= '0' && first <= '9';
    });
    return next == card.others.end() ? std::string() : *next;
}

// Usually asks for a single file. Once one is missing, it asks only for those in the folder's list of names, since
// phones take long to answer for each missing one.
bool WasExchanged(const CardFolder& card, const std::stop_token& stop) {
    std::optional<std::unordered_set<std::string>> names;
    bool isAnyThere = false;
    for (const auto& [picture, size] : card.sizes) {
        if (stop.stop_requested()) return false;
        if (names && !names->contains(path::fileName(picture))) continue;
        const auto info = fileInfo(picture);
        if (info && !isLink(*info) && info->size == size) return false;
        isAnyThere |= info && !isLink(*info);
        if (info || names) continue;
        names.emplace();
        (void)forEachEntry(card.path, [&](const char* name, AskedKind) { names->insert(name); });
    }
    return isAnyThere;
}

// Returns the picture with its notes: those with its name, and the one that it names itself.
static std::vector<std::string> withNotes(const std::string& picture, const CardFolder& from) {
    std::vector<std::string> files{picture};
    if (from.notes.empty()) return files; // so the picture needn't be read
    const std::string sound = soundFileOf(picture, picture);
    std::ranges::copy_if(from.notes, std::back_inserter(files),
                         [&](const std::string& note) { return nameOf(note) == nameOf(picture) || note == sound; });
    return files;
}

std::set<std::string> WithNotes(const std::vector<std::string>& pictures, const std::vector<std::string>& others,
                                const CardFolder& from) {
    std::set<std::string> files;
    for (const std::string& picture : pictures)
        std::ranges::copy(withNotes(picture, from), std::inserter(files, files.end()));
    for (const std::string& other : others)
        for (const std::string& file : withNotes(other, from))
            files.erase(file);
    return files;
}

NumbersOfNames ReadNumbers(const std::string& folder) {
    NumbersOfNames numbers;
    (void)forEachEntry(folder, [&](const char* file, AskedKind) {
        const std::string name = lowerText(file), base = path::baseName(name);
        numbers[name].push_back(0);
        const size_t end = base.rfind(" (");
        if (end == std::string::npos) return;
        const int number = std::atoi(base.c_str() + end + 2);
        const std::string plain = base.substr(0, end);
        if (number > 0 && numbered(plain, number) == base) numbers[plain + path::extension(name)].push_back(number);
    });
    return numbers;
}

// Tries each number that exists. Some may be missing, since files whose names differ in case or extension use numbers,
// too, and users delete copies.
std::string FindCopy(const std::string& picture, const CardFolder& from, const std::string& to,
                     const NumbersOfNames& numbers, CopyHas wanted, const std::stop_token& stop) {
    const auto known = numbers.find(lowerText(path::fileName(picture)));
    if (known == numbers.end()) return {};
    const std::vector<std::string> files = withNotes(picture, from);
    const auto isCopied = [&](int number) {
        return std::ranges::all_of(files, [&](auto& file) {
            const bool hasOwnName = nameOf(file) != nameOf(picture); // it never gets a number
            return isCopy(placeOf(file, to, hasOwnName ? 0 : number), file, wanted, stop);
        });
    };
    const auto number = std::ranges::find_if(known->second, isCopied);
    return number == known->second.end() ? std::string() : placeOf(picture, to, *number);
}

FileTransfer PlanTransfer(const std::vector<std::string>& pictures, const CardFolder& from, const std::string& to) {
    std::map<std::string, std::vector<std::string>> groups; // by base name in lower case
    for (const std::string& picture : pictures)
        groups[nameOf(picture)].push_back(picture);
    for (const std::string& note : from.notes)
        if (const auto group = groups.find(nameOf(note)); group != groups.end()) group->second.push_back(note);

    FileTransfer plan;
    std::unordered_set<std::string> taken; // read only once, since the folder may contain thousands of files
    (void)forEachEntry(to, [&](const char* name, AskedKind) { taken.insert(lowerText(name)); });
    for (const auto& [name, files] : groups) {
        int number = 0;
        const auto key = [&](const std::string& file) { return lowerText(placeOf(file, "", number)); };
        while (std::ranges::any_of(files, [&](const auto& file) { return taken.contains(key(file)); }))
            ++number;
        for (const std::string& file : files) {
            plan.sources.push_back(file);
            plan.targets.push_back(placeOf(file, to, number));
            taken.insert(key(file));
        }
    }
    return plan;
}
