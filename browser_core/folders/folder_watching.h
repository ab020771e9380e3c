// What a folder listens to: its own place, and the places that its links lead to.
#pragma once

#include <optional>
#include <vector>

#include "browser_core/folders/item.h"
#include "platform/shell/folder_watch.h"

class FolderWatching {
public:
    void watch(const std::string& folder, int32_t classMask); // in place of the former one; may find nothing to watch
    void watchAlso(const std::string& folder);                // until the next forgetOthers()
    void forgetOthers() { others.clear(); }
    void stop();
    bool watchesItself() const { return own.has_value(); }
    // Whether something has changed since it was last asked. From now on it listens again.
    bool takeChanges();

private:
    std::optional<FolderWatch> own;
    std::vector<FolderWatch> others;
};
