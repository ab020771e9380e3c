// Searches walk through folders on a thread of their own and put a link to each find into a folder, mostly an album.
// Who shows that folder sees them arrive.
#include <unordered_set>

#include "browser_core/filters.h"
#include "browser_core/folders/albums.h"
#include "browser_core/folders/links.h"
#include "browser_core/folders/scan.h"
#include "platform/base/exported.h"
#include "platform/base/handle_table.h"
#include "platform/base/path.h"
#include "platform/base/thread.h"
#include "platform/shell/special_folders.h"

namespace {
class Search {
public:
    explicit Search(const KpxSearchCriteria& criteria)
        : places(criteria.places, criteria.places + criteria.count)
        , target(criteria.targetFolder)
        , descends(criteria.subFolders != 0)
        , filter(criteria.filter)
        , thread(
              "search", [this](std::stop_token ending) { run(ending); }, ThreadPriority::idle) {}
    ~Search() {
        thread.askToEnd();
        thread.join();
        setBeingFilled(target, false);
    }
    bool hasEnded() const { return thread.hasEnded(); }

private:
    void run(std::stop_token ending) {
        // Each start folder is begun, so that one look at it is always taken.
        for (const ItemIdList& place : places)
            walk(place, ending);
    }

    void walk(const ItemIdList& place, const std::stop_token& ending) {
        const std::string path = SHGetPathFromIDList(place);
        if (!path.empty() && (albumState(path).isBeingFilled || !visited.insert(path).second)) return;
        const bool wantsFiles = filter.classMask & KpxVirtualItems;
        if (!descends && !wantsFiles) return;
        const auto folder = openShellFolder(place);
        if (!folder) return;
        const UINT kinds = (descends ? SHCONTF_FOLDERS : 0u) | (wantsFiles ? SHCONTF_NONFOLDERS : 0u);
        const auto found = (*folder)->EnumObjects(kinds | SHCONTF_INCLUDEHIDDEN);
        if (!found) return;
        for (const ShellItem& item : *found) {
            // Links to folders are finds, but no ways: they may lead in a circle.
            if (descends && item.isFolder && !item.isLink) walk(place + item.id, ending);
            test(item);
            if (ending.stop_requested()) return;
        }
    }

    void test(const ShellItem& item) {
        if (item.path.empty() || isSideFile(path::fileName(item.path))) return;
        ItemData data = itemData(item);
        lookInside(data);
        if (filter.passes(data)) makeLink(target, data.path);
    }

    const std::vector<ItemIdList> places;
    const std::string target;
    const bool descends;
    const ItemFilter filter;
    std::unordered_set<std::string> visited; // start folders may lie in each other
    Thread thread;                           // the last member: it uses the others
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
