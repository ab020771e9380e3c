// A search reads folders on its own threads and puts a link to each matching file into the target folder, usually an
// album. If that folder is shown, the links appear there while the search is running.
#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <unordered_set>

#include "browser_core/filters.h"
#include "browser_core/folders.h"
#include "browser_core/folders/albums.h"
#include "browser_core/folders/links.h"
#include "browser_core/folders/scan.h"
#include "platform/base/exported.h"
#include "platform/base/file.h"
#include "platform/base/file_identity.h"
#include "platform/base/folder_entries.h"
#include "platform/base/handle_table.h"
#include "platform/base/parallel.h"
#include "platform/base/path.h"
#include "platform/base/thread.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/volumes.h"

namespace {
class Search {
public:
    explicit Search(const KpxSearchCriteria& criteria)
        : places(criteria.places, criteria.places + criteria.count)
        , target(criteria.targetFolder)
        , descends(criteria.subFolders != 0)
        , wantsNoFolders(criteria.filter.hasFrom || criteria.filter.hasTo || criteria.filter.sizeCondition)
        , filter(criteria.filter)
        , thread(
              "search", [this](const std::stop_token& ending) { run(ending); }, ThreadPriority::belowNormal) {}
    ~Search() {
        thread.askToEnd();
        thread.join();
        setBeingFilled(target, false);
    }
    bool hasEnded() const { return thread.hasEnded(); }

private:
    void run(const std::stop_token& ending) {
        for (const ItemIdList& place : places) {
            const std::string path = SHGetPathFromIDList(place);
            if (!path.empty())
                folders.push_back(path);
            else
                for (const Volume& volume : mountedVolumes()) // a place without a path is the whole computer
                    folders.push_back(volume.path);
        }
        constexpr int walkers = 4;
        inParallel(walkers, walkers, [&](int, int) { walk(ending); });
    }

    // Takes folders from the list until it is empty and no other thread can add more.
    void walk(const std::stop_token& ending) {
        std::unique_lock guard(lock);
        for (;;) {
            changed.wait(guard, [&] { return !folders.empty() || busy == 0; });
            if (folders.empty() || ending.stop_requested()) break;
            const std::string folder = std::move(folders.back());
            folders.pop_back();
            if (!visited.insert(folder).second) continue;
            ++busy;
            guard.unlock();
            // exported() catches exceptions: `busy` must be decremented in any case, since the other threads wait for
            // it.
            std::vector<std::string> inside = exported([&] { return lookThrough(folder, ending); });
            guard.lock();
            --busy;
            std::ranges::move(inside, std::back_inserter(folders));
            changed.notify_all();
        }
        changed.notify_all();
    }

    // Returns the sub-folders. Checks the names first, since most searches can exclude most files by them.
    std::vector<std::string> lookThrough(const std::string& folder, const std::stop_token& ending) {
        std::vector<std::string> inside;
        if (isResult(folder)) return inside;
        // Folders that can't be read are ignored.
        (void)forEachEntry(folder, [&](const char* entry, AskedKind kind) {
            const std::string name = entry;
            if (isNeverShown(name) || ending.stop_requested()) return;
            // Links to folders can be results, but aren't followed: they may form a circle.
            const bool isWay = descends && kind == EntryKind::Folder;
            if (isWay && !isKernelFolder(path::join(folder, name))) inside.push_back(path::join(folder, name));
            if (filter.passesName(name)) test(path::join(folder, name));
        });
        return inside;
    }

    // True for albums with search results: those that a search is filling, and albums beside the target folder, which
    // are from earlier searches.
    bool isResult(const std::string& folder) const {
        const AlbumState album = albumState(folder);
        return album.isBeingFilled || (album.isAlbum && path::parent(folder) == path::parent(target));
    }

    static bool isKernelFolder(std::string_view path) { return path == "/proc" || path == "/sys" || path == "/dev"; }

    void test(const std::string& path) {
        const auto info = fileInfo(path);
        if (!info || isSystemFile(*info)) return;
        ItemData data = fileData(path, *info);
        if (data.isFolder && wantsNoFolders) return;
        if (filter.readsTypes()) lookInside(data);
        if (!filter.passes(data)) return;
        // For links, the result is their target. `found` excludes pictures that were found in their own folder, too.
        const std::string& picture = data.target();
        if (path::hasExtension(picture, ".lnk")) return; // a link without a valid target
        const std::lock_guard guard(linking);            // makeLink() searches for an unused name
        const auto identity = identityOf(picture);
        if (identity && found.insert(*identity).second) makeLink(target, picture);
    }

    const std::vector<ItemIdList> places;
    const std::string target;
    const bool descends;
    // Dates and sizes describe pictures. Copying the results would copy a whole folder for its own date.
    const bool wantsNoFolders;
    const ItemFilter filter;
    std::mutex lock, linking;
    std::condition_variable changed;         // this and the next two are guarded by `lock`, like `busy`
    std::vector<std::string> folders;        // still to be searched
    std::unordered_set<std::string> visited; // start folders may contain each other
    std::unordered_set<FileIdentity> found;  // guarded by `linking`
    int busy = 0;                            // threads that are searching a folder and may add more
    Thread thread;                           // must be the last member, since it uses the others
};

HandleTable<KpxSearch, Search>& searches() {
    static HandleTable<KpxSearch, Search> all;
    return all;
}
} // namespace

KpxSearch KpxSearchStart(const KpxSearchCriteria* criteria) {
    return exported([&]() -> KpxSearch {
        if (!criteria || !criteria->places || criteria->count < 1 || !criteria->targetFolder) return nullptr;
        return searches().add(std::make_shared<Search>(*criteria));
    });
}

int KpxSearchStillRunning(KpxSearch search) {
    return exported([&] {
        const auto asked = searches().find(search);
        return asked && !asked->hasEnded();
    });
}

void KpxSearchStop(KpxSearch search) {
    exported([&] { searches().remove(search); });
}
