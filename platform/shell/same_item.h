// Tells whether two paths lead to the same file or folder, and whether a path still leads to what was there before.
#pragma once

#include <sys/stat.h>

#include <string>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

// True if `target` is the file's own name with other upper and lower case letters. Volumes that ignore case find the
// file under that name, so it seems to be taken.
bool isOtherSpelling(const std::string& file, const std::string& target);
// True if two names mean the same file on their volume, although no such file exists yet.
bool areOneTarget(const std::string& one, const std::string& other);

// True if both paths lead to one folder, also on a server that is mounted twice: then a new file in the second one is
// there in the first, too.
bool isOneFolder(const std::string& one, const std::string& other);

#pragma GCC visibility pop

bool isSameItem(const struct stat& one, const struct stat& other);
bool isSameItem(const struct stat& status, const std::string& other);
// True if both paths lead to one item, although it has two device numbers: the same server can be mounted twice.
bool isSeenTwice(const std::string& path, const struct stat& status, const std::string& other);
// The same for a folder and those that `other` lies in.
bool isSeenAbove(const std::string& folder, const struct stat& status, std::string other);

// For files that other programs may change meanwhile, because copying and questions take long.
bool isStillThere(const struct stat& before, const std::string& path);
bool isWrittenAlike(const struct stat& one, const struct stat& other);
bool isUnchanged(const struct stat& before, const std::string& path); // both of these
// Whether the copy of a file has all that the original holds. `before` is from the time before it was copied.
Result<void> mayReplaceOriginal(const struct stat& before, const std::string& original);
