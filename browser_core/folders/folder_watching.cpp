#include "browser_core/folders/folder_watching.h"

namespace {
constexpr UINT allChanges = FILE_NOTIFY_CHANGE_FILE_NAME | FILE_NOTIFY_CHANGE_DIR_NAME | FILE_NOTIFY_CHANGE_LAST_WRITE;
}

void FolderWatching::watch(const std::string& folder, int32_t classMask) {
    own.reset();
    const UINT changes = classMask & KpxVirtualItems     ? allChanges
                         : classMask & KpxVirtualFolders ? UINT(FILE_NOTIFY_CHANGE_DIR_NAME)
                                                         : 0;
    if (folder.empty() || changes == 0) return;
    if (auto opened = FolderWatch::open(folder, changes)) own = std::move(*opened);
}

void FolderWatching::watchOthers(const std::set<std::string>& folders) {
    // Existing watches are kept, since they may have a change to report.
    std::erase_if(others, [&](const auto& other) { return !folders.contains(other.first); });
    for (const std::string& folder : folders)
        if (!others.contains(folder))
            if (auto opened = FolderWatch::open(folder, allChanges)) others.emplace(folder, std::move(*opened));
}

void FolderWatching::stop() {
    own.reset();
    others.clear();
}

bool FolderWatching::takeChanges() {
    bool changed = false;
    const auto take = [&](FolderWatch& watch) {
        if (!watch.changed().wait(0)) return;
        watch.rearm();
        changed = true;
    };
    if (own) take(*own);
    for (auto& [folder, watch] : others)
        take(watch);
    return changed;
}
