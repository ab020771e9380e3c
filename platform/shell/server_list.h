// What folders on a server contain, if the desktop has mounted it, as its file manager does for a NAS or a phone. The
// system would ask the server for each entry, which takes seconds for hundreds. A ServerList asks once for each folder.
// It lasts for a single task and is never kept, since files change.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/base/file.h"

struct ServerEntry;

#pragma GCC visibility push(default)
class ServerList {
public:
    using AskServer = std::function<std::vector<ServerEntry>(const std::string& folder)>;

    ServerList() = default; // an empty list
    // Lists the folder if it is on such a server. Otherwise, for an album with many links, lists the folders on servers
    // that these lead into, until it has 500 entries for each link. Empty for all other folders, without using the
    // DesktopService.
    explicit ServerList(const std::string& folder);
    ServerList(const std::string& folder, const AskServer& ask);

    bool contains(const std::string& path) const { return entries.contains(path); }
    Result<FileInfo> info(const std::string& path) const;             // fileInfo() of what isn't in the list
    std::optional<std::string> target(const std::string& link) const; // resolveShellLink() if that isn't in the list

    // After so many questions for single files, asking for the list is faster.
    static constexpr size_t mostQuestions = 10;

private:
    void add(const std::string& folder, const std::vector<ServerEntry>& listed);
    void addTargets(const std::string& album, const AskServer& ask);

    std::unordered_map<std::string, FileInfo> entries;    // by path
    std::unordered_map<std::string, std::string> targets; // of links to `entries`, by the paths of the links
};
#pragma GCC visibility pop
