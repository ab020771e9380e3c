// What a folder listens to: its own place, and the places that its links lead to.
#pragma once

#include <map>
#include <optional>
#include <set>

#include "browser_core/folders/item.h"
#include "platform/shell/folder_watch.h"

class FolderWatching {
public:
    void watch(const std::string& folder, int32_t classMask); // in place of the former one; may find nothing to watch
    void watchOthers(const std::set<std::string>& folders);   // these and no more
    void stop();
    bool watchesItself() const { return own.has_value(); }
    // Whether something has changed since it was last asked. From now on it listens again.
    bool takeChanges();

private:
    std::optional<FolderWatch> own;
    std::map<std::string, FolderWatch> others;
};
