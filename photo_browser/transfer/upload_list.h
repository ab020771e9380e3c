// Lists the files and folders of an upload. Folders precede their content.
#pragma once

#include <optional>
#include <stop_token>
#include <string>
#include <vector>

#include "platform/base/types.h"

struct FtpUploadEntry {
    enum Kind { File, Link, UnsentLink, Folder, ClosedFolder }; // ClosedFolder: couldn't be read
    Kind kind = File;
    std::string path;       // with "/" at the end for folders
    std::string remoteName; // relative to the target folder on the server
    uint64_t size = 0;
    bool operator==(const FtpUploadEntry&) const = default;
};

enum class FolderContent { Without, With };
// Selects the links whose targets are sent. A link can lead to any private file, and the creator of the folder's files,
// such as a template's author, may have put it there. Other shortcut files are sent as they are, unless the file
// that they name is missing; other symbolic links aren't sent.
struct FollowedLinks {
    // Whether links among the given paths are followed, since the user has selected them.
    enum Own { Ignored, Chosen } own = Chosen;
    std::vector<std::string> folders; // all links inside these folders are followed
    std::vector<std::string> albums;  // links directly in these folders are followed, but not those in their subfolders
};

// Names on the server are relative to the base folder. Files outside of it, such as search results, are sent with their
// file name only.
std::vector<FtpUploadEntry> CollectUpload(const std::vector<std::string>& paths, const std::string& baseFolder,
                                          FolderContent content, const FollowedLinks& links = {},
                                          const std::stop_token& stop = {});
// Returns the file that is sent for a followed link: its target, or the file itself for shortcuts to programs and web
// pages. Returns nothing if the target is missing, since the link file would only tell its private path.
std::optional<std::string> FileSentForLink(const std::string& link);
// Lists the content of a ClosedFolder. Returns nothing if it still can't be read.
std::optional<std::vector<FtpUploadEntry>> CollectClosedFolder(const FtpUploadEntry& folder, const FollowedLinks& links,
                                                               const std::stop_token& stop);
