// Watches a folder and the targets of the links in it for changes.
#pragma once

#include <map>
#include <optional>
#include <set>

#include "browser_core/folders/item.h"
#include "platform/shell/folder_watch.h"

class FolderWatching {
public:
    // Replaces the previous folder. It can be without a watch, for example if the path is empty.
    void watch(const std::string& folder, int32_t classMask);
    void watchOthers(const std::set<std::string>& folders); // stops watching all other folders
    void stop();
    bool watchesItself() const { return own.has_value(); }
    // True if something has changed since the last call. Restarts the watches that reported a change.
    bool takeChanges();

private:
    std::optional<FolderWatch> own;
    std::map<std::string, FolderWatch> others;
};
