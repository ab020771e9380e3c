// Links to files and folders: symbolic links, link files of the suite (".lnk") and links of desktops (".desktop").
#pragma once

#include <optional>
#include <string>

#include "platform/base/file.h"

#pragma GCC visibility push(default)

struct ShellLink {
    std::string target; // a native path
    std::string description;
};

// Writes a link file of the suite, in the form that desktops use for theirs.
Result<void> createShellLink(const std::string& file, const ShellLink& link, Existing existing = Existing::keep);
// What a link of any kind says, whether its target exists or not. Nothing when the file is no link. The target of a
// link file is a path for this user.
std::optional<ShellLink> readShellLink(const std::string& file);
// The file or folder behind a link and behind further links, if there are any. Nothing when it leads nowhere; the link
// is neither searched for nor changed.
std::optional<std::string> resolveShellLink(const std::string& file);
// Paths that were stored by another user or on another computer name a disk like "/media/anna/PHOTOS" or a home folder.
// If that isn't there, this user's disk of the same name or home folder is meant, also instead of a home that is closed
// to this user, unless the path comes from a link outside of the own home. Never waits for a silent disk.
std::string pathForThisUser(const std::string& path, const std::string& link = {});
bool isLinkFile(std::string_view name); // by its extension
// The name for a copy of a link's target, with the target's own extension: "Sunset.lnk" gives "Sunset.jpg".
std::string nameForCopy(const std::string& link, const std::string& target);

#pragma GCC visibility pop

std::optional<ShellLink> parseShellLink(std::string_view text); // nothing when it is no link
