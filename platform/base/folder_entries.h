// The names in a folder: a cheap listing for callers that need details of a few entries only. listFolder() in file.h
// gives all details.
#pragma once

#include <functional>
#include <string>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

struct dirent;

enum class EntryKind { File, Folder, Link, Other }; // of the entry itself: links aren't followed

// Becomes an EntryKind when it is used, during the call of `visit` only. The mounts of many servers and phones don't
// list the kind, so that each use is a question to the server. Callers that need the kind of every entry, or more than
// once, can take an EntryKind.
class AskedKind {
public:
    AskedKind(int folder, const dirent& entry)
        : folder(folder)
        , entry(entry) {}
    operator EntryKind() const;

private:
    const int folder; // its descriptor
    const dirent& entry;
};

// In no particular order, without "." and "..".
Result<void> forEachEntry(const std::string& folder,
                          const std::function<void(const char* name, AskedKind kind)>& visit);

#pragma GCC visibility pop
