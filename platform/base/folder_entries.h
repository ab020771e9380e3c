// The names in a folder, for who looks at many and needs to know more of few. listFolder() in file.h tells everything.
#pragma once

#include <functional>
#include <string>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

enum class EntryKind { File, Folder, Link, Other }; // of the entry itself, not of what a link leads to

// In no order, without "." and "..".
Result<void> forEachEntry(const std::string& folder,
                          const std::function<void(const char* name, EntryKind kind)>& visit);

#pragma GCC visibility pop
