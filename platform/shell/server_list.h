// What a folder on a server contains, if the desktop has mounted it, as its file manager does for a NAS or a phone. The
// system would ask the server for each entry, which takes seconds for hundreds. A ServerList asks once. It lasts for a
// single task and is never kept, since files change.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "platform/base/file.h"

struct ServerEntry;

#pragma GCC visibility push(default)
class ServerList {
public:
    ServerList() = default;                         // an empty list
    explicit ServerList(const std::string& folder); // empty for all other folders, without using the DesktopService
    ServerList(const std::string& folder, const std::vector<ServerEntry>& listed);

    bool contains(const std::string& path) const { return entries.contains(path); }
    Result<FileInfo> info(const std::string& path) const; // fileInfo() of what isn't in the list

    // After so many questions for single files, asking for the list is faster.
    static constexpr size_t mostQuestions = 10;

private:
    std::unordered_map<std::string, FileInfo> entries; // by path
};
#pragma GCC visibility pop
