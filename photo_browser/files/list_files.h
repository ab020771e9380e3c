// Lists of files for other programs, in files that only this user can read.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

// Older lists go meanwhile. Gives the new file's path.
Result<std::string> WriteListFile(std::string_view prefix, std::string_view extension, std::string_view content);
// For one that the user sees by its name: it takes the place of the last one.
Result<std::string> WriteNamedList(const std::string& name, std::string_view content);
std::string TransferListContent(const std::vector<std::string>& files); // for the transfer client

// Starts a program of the suite, which owns the list from then on. False: it couldn't be started, the list is gone, and
// the user knows why. No list: none is given.
bool StartWithList(HWND owner, const std::string& program, const std::string& list,
                   std::vector<std::string> arguments = {});
bool PrintList(HWND owner, std::string_view lines); // a path each; a star in front marks those that are selected
