// Writes lists of files for other programs. Only the current user can read them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

// Writes a new list and returns its path. Lists older than a day are deleted.
Result<std::string> WriteListFile(std::string_view prefix, std::string_view extension, std::string_view content);
// For lists that the user sees. Replaces the previous list of that name. The file is read-only, so that text editors
// save the user's notes elsewhere instead of in a file that will be replaced.
Result<std::string> WriteNamedList(const std::string& name, std::string_view content);
std::string TransferListContent(const std::vector<std::string>& files); // in the format of the transfer client

// Starts a program of the suite, which then owns the list. If that fails, deletes the list, tells the user and returns
// false. An empty list isn't passed on.
bool StartWithList(HWND owner, const std::string& program, const std::string& list,
                   std::vector<std::string> arguments = {});
bool PrintList(HWND owner, std::string_view lines); // one path for each line; selected files have an asterisk in front
