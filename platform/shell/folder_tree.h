// Helpers for operations on files and trees. They don't follow links.
#pragma once

#include <sys/stat.h>

#include <functional>
#include <string>
#include <vector>

#include "platform/base/result.h"

Result<struct stat> fileStatus(const std::string& path);
Result<std::vector<std::string>> namesIn(const std::string& folder);
bool isRealFolder(const std::string& path); // false for links to folders
bool areFolders(const std::string& source, const std::string& target);
// True if something is mounted there, even if it is another part of the same disk.
bool isMountPoint(const std::string& folder);
// True if `folder` is the other folder or is within it, after following all links.
bool liesInside(const std::string& folder, const struct stat& other);
// Visits everything from the top down, until the visitor returns false.
bool walkTree(const std::string& top, const std::function<bool(const struct stat& status)>& visit);
