#include "photo_browser/publishing/gallery_folder.h"

#include <map>
#include <mutex>

#include "photo_browser/base/file_helpers.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/temp_folder.h"
#include "platform/shell/associations.h"

namespace {
struct ShownGalleries {
    std::vector<std::string> folders;
    ~ShownGalleries() {
        for (const std::string& folder : folders)
            DeleteFolderTree(folder);
    }
};
} // namespace

CGalleryFolder::~CGalleryFolder() {
    static ShownGalleries shown;
    isShown ? shown.folders.push_back(folder) : DeleteFolderTree(folder);
}

void CGalleryFolder::Clear() {
    DeleteFolderTree(folder);
    folder.clear();
    startPage.clear();
    isStale = true;
    isShown = false;
}

Result<std::string> CGalleryFolder::Renew() {
    Clear();
    auto made = createTempFolder("KPL");
    folder = made ? path::withSeparator(*made) : std::string();
    return made ? Result(folder) : made;
}

bool CGalleryFolder::IsCurrent() const { return !isStale && fileExists(startPage); }

std::vector<std::string> CGalleryFolder::GetTopEntries() const {
    std::vector<std::string> names;
    for (const FileInfo& entry : listFolder(folder).valueOr({}))
        names.push_back(entry.name + (entry.isFolder() ? "/" : ""));
    return names;
}

// After the user has cancelled, CopyFolderTree() deletes what it has copied, but only when the disk answers. If the
// next copy to the same folder didn't wait for that, it would lose files.
static std::mutex& turnAt(const std::string& target) {
    static std::mutex lock;
    static auto& turns = *new std::map<std::string, std::mutex>; // never destroyed: a thread may hang until the end
    const std::lock_guard guard(lock);
    return turns[target];
}

Result<void> CGalleryFolder::Copy(const std::string& gallery, const std::string& target, const std::stop_token& stop) {
    const std::lock_guard guard(turnAt(path::normalized(target)));
    return path::sameFile(gallery, target) ? Result<void>() : CopyFolderTree(gallery, target, stop);
}

Result<void> CGalleryFolder::Show() {
    auto opened = openFiles({startPage});
    isShown = isShown || opened;
    return opened;
}
