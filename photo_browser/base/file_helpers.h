// Helpers for text files and folder trees.
#pragma once

#include <stop_token>
#include <string>

#include "platform/base/result.h"
#include "platform/base/types.h"

std::string LoadTextFile(const std::string& path); // reads up to the first zero byte; "" if the file can't be read
bool SaveTextFile(const std::string& path, const std::string& text);

// `folder` is the initial choice and receives the new one. With a root, only folders inside it are accepted.
bool SelectFolder(HWND owner, const std::string& root, std::string& folder);

// Also creates parent folders; returns whether the folder exists afterwards.
bool CreatePath(const std::string& folder);
void DeleteFolderTree(const std::string& folder); // doesn't follow links; skips what can't be deleted
// Replaces files of the same names and keeps all others. Links are skipped, since in a downloaded tree they could lead
// to private files of the user. A tree can't be copied into itself. If copying fails, the new files are deleted.
Result<void> CopyFolderTree(const std::string& from, const std::string& to, const std::stop_token& stop = {});
