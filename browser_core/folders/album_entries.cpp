#include "browser_core/folders/album_entries.h"

#include <algorithm>
#include <functional>
#include <set>
#include <unordered_map>

#include "browser_core/folders/albums.h"
#include "browser_core/folders/former_paths.h"
#include "browser_core/folders/user_order.h"
#include "platform/base/folder_entries.h"
#include "platform/base/path.h"
#include "platform/base/real_path.h"
#include "platform/base/work_queue.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/moved_files.h"
#include "platform/shell/volumes.h"

namespace {
constexpr int mostNumbers = 1000, deepest = 32;

bool isThere(const std::string& path) { return fileExists(path) || folderExists(path); }

std::string numbered(const std::string& name, int number) {
    return number == 0 ? name : path::baseName(name) + " (" + std::to_string(number) + ")" + path::extension(name);
}

// Whether the link has the name of its picture, perhaps with a number. Other names were chosen by the user and stay.
bool isNamedAfter(const std::string& entry, const std::string& picture) {
    const std::string label = path::withExtension(entry, "");
    for (int number = 0; number < mostNumbers; ++number)
        if (label == numbered(picture, number)) return true;
    return false;
}

// Renames the link after its picture. Returns the new name, or nothing if that fails.
std::optional<std::string> renameEntry(const std::string& album, const std::string& entry, const std::string& picture) {
    const std::string before = path::join(album, entry);
    for (int number = 0; number < mostNumbers; ++number) {
        const std::string name = numbered(picture, number) + ".lnk", now = path::join(album, name);
        if (isThere(now)) continue;
        rememberRenaming(before, now);
        return moveFile(before, now) ? std::optional(name) : std::nullopt;
    }
    return std::nullopt;
}

using NewNames = std::unordered_map<std::string, std::string>; // by the old names

void followInOrders(const std::vector<MovedFile>& moved) {
    std::unordered_map<std::string, NewNames> folders;
    for (const MovedFile& file : moved)
        if (const std::string folder = path::parent(file.to); folder == path::parent(file.from))
            folders[folder][path::fileName(file.from)] = path::fileName(file.to);
    for (const auto& [folder, renamed] : folders)
        UserOrder::rename(folder, renamed);
}

void followIn(const std::string& album, const MovedFiles& moves) {
    std::vector<std::string> entries;
    (void)forEachEntry(album, [&](const char* name, EntryKind kind) {
        if (kind == EntryKind::File && path::hasExtension(name, ".lnk")) entries.emplace_back(name);
    });
    NewNames renamed;
    for (const std::string& entry : entries) {
        const std::string file = path::join(album, entry);
        const auto link = readShellLink(file);
        const auto now = link ? moves.find(link->target) : std::nullopt;
        if (!now) continue;
        const std::string before = path::fileName(link->target), picture = path::fileName(*now);
        if (!createShellLink(file, {*now, picture}, Existing::replace)) continue;
        if (before == picture || !isNamedAfter(entry, before)) continue;
        if (const auto name = renameEntry(album, entry, picture)) renamed[entry] = *name;
    }
    UserOrder::rename(album, renamed);
}

void forEachAlbum(const std::string& folder, const std::function<void(const std::string& album)>& visit,
                  int level = 0) {
    if (albumState(folder).isAlbum) visit(folder);
    (void)forEachEntry(folder, [&](const char* name, EntryKind kind) {
        if (kind == EntryKind::Folder && level < deepest) forEachAlbum(path::join(folder, name), visit, level + 1);
    });
}

// Collections from other disks and computers have albums of their own: in a folder that is called like one of the
// user's, beside the pictures or above them. If it was moved where the name was taken, it has got a number.
std::set<std::string> otherCollections(const std::vector<std::string>& own, const std::vector<MovedFile>& moved) {
    std::set<std::string> places, found;
    const auto look = [&](std::string place) {
        for (; places.insert(place).second; place = path::parent(place)) {
            if (isOutOfReach(place)) continue;
            for (const std::string& each : own)
                for (int number = 0; !each.empty() && number < mostNumbers; ++number) {
                    const std::string folder = path::join(place, numbered(path::fileName(each), number));
                    if (folderExists(folder))
                        found.insert(folder);
                    else if (number > 0)
                        break;
                }
        }
    };
    for (const auto& [from, to] : moved) {
        const bool isFolder = !isOutOfReach(to) && folderExists(to); // which may contain the albums, too
        look(isFolder ? from : path::parent(from));
        look(isFolder ? to : path::parent(to));
    }
    for (const std::string& each : own)
        found.erase(each);
    return found;
}

class FollowJob final : public Job {
public:
    FollowJob(std::vector<std::string> albums, std::vector<std::string> folders, std::vector<MovedFile> moved)
        : albums(std::move(albums))
        , folders(std::move(folders))
        , moved(std::move(moved))
        , moves(this->moved) {}
    void work() override {
        followInOrders(moved); // first, before the user arranges the files under their new names
        // Several paths can lead to one album. If "1.jpg" became "2.jpg", and "2.jpg" became "3.jpg", a second time
        // would make the entry of the first picture that of the second.
        std::set<std::string> done;
        const auto follow = [&](const std::string& album) {
            if (done.insert(realPath(album)).second) followIn(album, moves);
        };
        const auto followBelow = [&](const std::string& folder) {
            if (!folder.empty()) forEachAlbum(folder, follow);
        };
        std::ranges::for_each(albums, follow);
        std::ranges::for_each(folders, followBelow);
        std::ranges::for_each(otherCollections(folders, moved), followBelow); // last, since they may be slow
    }
    void deliver() override {}
    void drop() override { work(); } // the program quits: the links would stay broken otherwise

private:
    const std::vector<std::string> albums, folders;
    const std::vector<MovedFile> moved;
    const MovedFiles moves; // created at once, because the folders with the old paths may be moved, too
};
} // namespace

void followInAlbums(std::vector<std::string> albums, std::vector<std::string> folders, std::vector<MovedFile> moved) {
    // A single worker, since a file may be moved several times and the order matters.
    static WorkQueue& queue = WorkQueue::lasting("albums", 1);
    if (moved.empty()) return;
    queue.add(std::make_unique<FollowJob>(std::move(albums), std::move(folders), std::move(moved)));
}
