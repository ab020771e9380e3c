#include "photo_browser/publishing/gallery_folder.h"

#include "photo_browser/base/file_helpers.h"
#include "platform/base/file.h"
#include "platform/base/path.h"

CGalleryFolder::~CGalleryFolder() {
    if (!folder.empty()) DeleteFolderTree(folder);
}

Result<std::string> CGalleryFolder::Renew() {
    if (!folder.empty()) DeleteFolderTree(folder);
    startPage.clear();
    isStale = true;
    auto made = CreateTempFolder("KPL");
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

Result<void> CGalleryFolder::CopyTo(const std::string& target) const {
    return path::sameFile(folder, target) ? Result<void>() : CopyFolderTree(folder, target);
}
