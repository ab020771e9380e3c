// The names in a folder: a cheap listing for callers that need details of a few entries only. listFolder() in file.h
// gives all details.
#pragma once

#include <functional>
#include <string>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

enum class EntryKind { File, Folder, Link, Other }; // of the entry itself: links aren't followed

// In no particular order, without "." and "..".
Result<void> forEachEntry(const std::string& folder,
                          const std::function<void(const char* name, EntryKind kind)>& visit);

#pragma GCC visibility pop
