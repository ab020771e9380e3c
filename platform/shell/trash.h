// The trash that all desktops share. Files on other volumes go to the trash of their own volume.
#pragma once

#include <optional>
#include <string>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

struct TrashedFile {
    std::string original; // where it was
    std::string stored;   // where it lies now
    std::string note;     // the file that tells desktops of it
};

Result<TrashedFile> moveToTrash(const std::string& path); // a link itself, never its target
// What the note of a file in the trash tells; nothing when it has none.
std::optional<TrashedFile> findInTrash(const std::string& stored);
// Back to where it was. Fails when the name is taken by now.
Result<void> restoreFromTrash(const TrashedFile& file);

#pragma GCC visibility pop
