#include "photo_browser/acquisition/card_folders.h"

#include <algorithm>
#include <map>
#include <unordered_set>

#include "browser_core/events.h"
#include "browser_core/formats.h"
#include "platform/base/file.h"
#include "platform/base/folder_entries.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/volumes.h"

namespace {
constexpr const char* mediaMasks[] = {"*.jpg", "*.jpeg", "*.tif", "*.avi"};
constexpr int deepest = 16; // cards have damaged tables, too

// What cameras write as well, and this program doesn't offer: negatives, new kinds of pictures, films. Of other folders
// no film is offered.
constexpr std::string_view unlisted =
    ".3fr;.3gp;.arw;.avif;.cr2;.cr3;.crw;.dcr;.dng;.erf;.heic;.heif;.hif;.iiq;.insv;.jxl;.kdc;.m2ts;.m4v;.mef;.mkv;"
    ".mos;.mp4;.mrw;.mts;.nef;.nrw;.orf;.pef;.raf;.raw;.rw2;.rwl;.sr2;.srf;.srw;.webp;.x3f;";
constexpr std::string_view listedFilms = ".avi;.mov;.mpg;.mpeg;.wmv;";

// Links are not followed: they may lead back.
std::string search(const std::string& folder, const std::string& mask, SearchDepth depth, int level) {
    const auto entries = listFolder(folder);
    if (!entries) return {};
    const auto isWanted = [&](const FileInfo& each) { return !each.isFolder() && path::matches(each.name, mask); };
    if (std::ranges::any_of(*entries, isWanted)) return folder;
    if (depth == SearchDepth::Folder || level == deepest) return {};
    for (const FileInfo& each : *entries) {
        if (!each.isFolder() || each.attributes & FILE_ATTRIBUTE_REPARSE_POINT) continue;
        if (std::string found = search(path::join(folder, each.name), mask, depth, level + 1); !found.empty())
            return found;
    }
    return {};
}

// "photo (1)" for the number 1.
std::string numbered(const std::string& name, int number) {
    return number == 0 ? name : name + " (" + std::to_string(number) + ")";
}

// Cameras begin a new folder now and then, and whoever misses one may lose it with the next formatting.
std::vector<std::string> otherCameraFolders(const std::string& folder) {
    const std::string camera = path::parent(folder);
    if (lowerText(path::fileName(camera)) != "dcim") return {};
    std::vector<std::string> others;
    for (const FileInfo& each : listFolder(camera).valueOr({}))
        if (const std::string other = path::join(camera, each.name);
            each.isFolder() && other != folder && !FindMediaFolder(other, SearchDepth::Folder).empty())
            others.push_back(other);
    std::ranges::sort(others);
    return others;
}
std::string cardOf(const std::string& folder) {
    for (std::string at = folder; !path::isRoot(at); at = path::parent(at))
        if (lowerText(path::fileName(at)) == "dcim") return path::parent(at);
    return folder;
}

void countIfLeft(std::string_view name, std::string_view endings, CardFolder& card) {
    const std::string ending = lowerText(path::extension(name));
    if (!ending.empty() && endings.find(ending + ";") != endings.npos) ++card.left[upperText(ending.substr(1))];
}

// Whoever formats a card believes that everything on it has been offered to him.
void countInOtherFolders(const std::string& folder, CardFolder& card, int level = 0) {
    (void)forEachEntry(folder, [&](const char* name, EntryKind kind) {
        if (kind == EntryKind::Folder && level < deepest)
            countInOtherFolders(path::join(folder, name), card, level + 1);
        if (kind != EntryKind::File || folder == card.path) return;
        countIfLeft(name, unlisted, card);
        countIfLeft(name, listedFilms, card);
    });
}
} // namespace

std::string FindMediaFolder(const std::string& root, SearchDepth depth) {
    for (const char* mask : mediaMasks)
        if (std::string found = search(root, mask, depth, 0); !found.empty()) return found;
    return {};
}

std::string FindCardFolder(const std::string& volume, const std::vector<std::string>& usedBefore) {
    for (const std::string& folder : usedBefore)
        if (path::isWithin(folder, volume) && !FindMediaFolder(folder, SearchDepth::Folder).empty()) return folder;
    const std::string found = FindMediaFolder(volume, SearchDepth::Tree);
    return found.empty() ? volume : found;
}

static bool wasInCamera(const std::string& volume) {
    const std::string camera = path::findInFolder(volume, "DCIM");
    return !camera.empty() && folderExists(camera);
}

bool IsCard(const std::string& folder) {
    const auto isHere = [&](const Volume& volume) { return path::sameFile(volume.path, folder); };
    return wasInCamera(folder) ||
           (GetDriveType(folder) == DRIVE_REMOVABLE && std::ranges::any_of(mountedVolumes(), isHere));
}

std::string FindCard() {
    std::string card;
    for (const Volume& volume : mountedVolumes())
        if (volume.type == DRIVE_REMOVABLE && (card.empty() || wasInCamera(volume.path) || !wasInCamera(card)))
            card = volume.path; // a stick that is in as well isn't meant
    return card;
}

CardFolder ReadCardFolder(const std::string& path) {
    CardFolder folder{path, {}, {}, otherCameraFolders(path), {}};
    for (const FileInfo& each : listFolder(path).valueOr({})) {
        if (each.isFolder()) continue;
        const std::string file = path::join(path, each.name);
        const int type = KpxGetImageType(file.c_str());
        if (type == KpxBitmap || type == KpxVideo)
            folder.pictures.push_back(file);
        else
            countIfLeft(each.name, unlisted, folder);
        if (path::hasExtension(file, ".wav")) folder.notes.push_back(file);
    }
    if (const std::string card = cardOf(path); card != path) countInOtherFolders(card, folder);
    return folder;
}

FileTransfer PlanTransfer(const std::vector<std::string>& pictures, const CardFolder& from, const std::string& to) {
    std::map<std::string, std::vector<std::string>> groups; // by their name without its ending, whatever its case
    for (const std::string& picture : pictures)
        groups[lowerText(path::baseName(picture))].push_back(picture);
    for (const std::string& note : from.notes)
        if (const auto group = groups.find(lowerText(path::baseName(note))); group != groups.end())
            group->second.push_back(note);

    FileTransfer plan;
    std::unordered_set<std::string> taken; // asked once: years of photographs may lie there
    (void)forEachEntry(to, [&](const char* name, EntryKind) { taken.insert(lowerText(name)); });
    for (const auto& [name, files] : groups) {
        int number = 0;
        const auto newName = [&](const std::string& file) {
            return numbered(path::baseName(file), number) + path::extension(file);
        };
        while (std::ranges::any_of(files, [&](const auto& file) { return taken.contains(lowerText(newName(file))); }))
            ++number;
        for (const std::string& file : files) {
            plan.sources.push_back(file);
            plan.targets.push_back(path::join(to, newName(file)));
            taken.insert(lowerText(newName(file)));
        }
    }
    return plan;
}
