// The trash that all desktops share. Files on other volumes go to the trash of their own volume.
#pragma once

#include <string>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

struct TrashedFile {
    std::string original; // where it was
    std::string stored;   // where it lies now
    std::string note;     // the file that tells desktops of it
};

Result<TrashedFile> moveToTrash(const std::string& path); // a link itself, never its target
// Back to where it was. Fails when the name is taken by now.
Result<void> restoreFromTrash(const TrashedFile& file);

#pragma GCC visibility pop
