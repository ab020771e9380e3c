// Whole texts and folder trees.
#pragma once

#include <string>

#include "platform/base/result.h"
#include "platform/base/types.h"

std::string LoadTextFile(const std::string& path); // up to its first zero byte; "" when it can't be read
bool SaveTextFile(const std::string& path, const std::string& text);

// The folder goes in as the first choice and comes back as the user's. With a root only what lies below it can be
// taken.
bool SelectFolder(HWND owner, const std::string& root, std::string& folder);

bool CreatePath(const std::string& folder);       // with those above it; true only when the folder exists then
void DeleteFolderTree(const std::string& folder); // never follows links; what can't be deleted stays
// Files of the same names are replaced, others stay. Links are left out: whoever made the tree may have let them lead
// to files that aren't his. A tree can't be copied into itself. After a failure the new files are gone again.
Result<void> CopyFolderTree(const std::string& from, const std::string& to);
