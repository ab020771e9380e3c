// What an upload sends, in this order: folders before what they hold.
#pragma once

#include <optional>
#include <stop_token>
#include <string>
#include <vector>

#include "platform/base/types.h"

struct FtpUploadEntry {
    enum Kind { File, Link, UnsentLink, Folder, ClosedFolder }; // closed: nobody could look inside
    Kind kind = File;
    std::string path;       // a folder ends with "/"
    std::string remoteName; // below the folder on the server
    uint64_t size = 0;
    bool operator==(const FtpUploadEntry&) const = default;
};

enum class FolderContent { Without, With };
// A link may lead to any file, and who filled a folder may have put it there: a template of others, for example. So
// only these links send what they lead to. Other link files are plain files, and other symbolic links aren't sent.
struct FollowedLinks {
    enum Own { Ignored, Chosen } own = Chosen; // those among the paths themselves: has the user chosen them?
    std::vector<std::string> folders;          // and all below these
};

// Names on the server begin behind the base folder. What lies elsewhere goes by its own name, as from search results.
std::vector<FtpUploadEntry> CollectUpload(const std::vector<std::string>& paths, const std::string& baseFolder,
                                          FolderContent content, const FollowedLinks& links = {},
                                          const std::stop_token& stop = {});
// What a folder holds that was closed before. Nothing: it still is.
std::optional<std::vector<FtpUploadEntry>> CollectClosedFolder(const FtpUploadEntry& folder, const FollowedLinks& links,
                                                               const std::stop_token& stop);
