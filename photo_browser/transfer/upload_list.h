// What an upload sends, in this order: folders before what they hold.
#pragma once

#include <optional>
#include <stop_token>
#include <string>
#include <vector>

#include "platform/base/types.h"

struct FtpUploadEntry {
    enum Kind { File, Link, Folder, ClosedFolder }; // closed: nobody could look inside
    Kind kind = File;
    std::string path;       // a folder ends with "/"
    std::string remoteName; // below the folder on the server
    uint64_t size = 0;
    bool operator==(const FtpUploadEntry&) const = default;
};

enum class FolderContent { Without, With };
// A link sends the file that it leads to. In folders that others have filled it may lead to any: there link files are
// plain files, and symbolic links aren't sent.
enum class UploadLinks { Follow, Ignore };

// Names on the server begin behind the base folder. What lies elsewhere goes by its own name, as from search results.
std::vector<FtpUploadEntry> CollectUpload(const std::vector<std::string>& paths, const std::string& baseFolder,
                                          FolderContent content, UploadLinks links = UploadLinks::Follow,
                                          const std::stop_token& stop = {});
// What a folder holds that was closed before. Nothing: it still is.
std::optional<std::vector<FtpUploadEntry>> CollectClosedFolder(const FtpUploadEntry& folder, UploadLinks links,
                                                               const std::stop_token& stop);
