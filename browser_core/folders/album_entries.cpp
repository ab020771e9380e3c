#include "browser_core/folders/album_entries.h"

#include <algorithm>
#include <unordered_map>

#include "browser_core/folders/albums.h"
#include "browser_core/folders/former_paths.h"
#include "browser_core/folders/user_order.h"
#include "platform/base/folder_entries.h"
#include "platform/base/path.h"
#include "platform/base/work_queue.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/moved_files.h"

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

void addAlbums(const std::string& folder, std::vector<std::string>& albums, int level = 0) {
    if (albumState(folder).isAlbum) albums.push_back(folder);
    (void)forEachEntry(folder, [&](const char* name, EntryKind kind) {
        if (kind == EntryKind::Folder && level < deepest) addAlbums(path::join(folder, name), albums, level + 1);
    });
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
        for (const std::string& folder : folders)
            if (!folder.empty()) addAlbums(folder, albums);
        std::ranges::sort(albums);
        albums.erase(std::ranges::unique(albums).begin(), albums.end());
        for (const std::string& album : albums)
            followIn(album, moves);
    }
    void deliver() override {}
    void drop() override { work(); } // the program quits: the links would stay broken otherwise

private:
    std::vector<std::string> albums;
    const std::vector<std::string> folders;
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
