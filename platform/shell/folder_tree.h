// Looking at files and trees for operations on them. Links are never followed.
#pragma once

#include <sys/stat.h>

#include <functional>
#include <string>
#include <vector>

#include "platform/base/result.h"

Result<struct stat> fileStatus(const std::string& path);
Result<std::vector<std::string>> namesIn(const std::string& folder);
bool isRealFolder(const std::string& path); // no link to one
bool areFolders(const std::string& source, const std::string& target);
// Whether something is mounted there, be it another part of the same disk.
bool isMountPoint(const std::string& folder);
// Whether a folder is the one described, or lies anywhere in it: where links lead to, not where they stand.
bool liesInside(const std::string& folder, const struct stat& other);
// Everything from the top down; a visitor that answers false ends it.
bool walkTree(const std::string& top, const std::function<bool(const struct stat& status)>& visit);
