// Opens the upload dialog, and returns when the user has closed it.
#pragma once

#include <string>
#include <vector>

#include "photo_browser/transfer/upload_list.h"

// Names on the server are relative to the base folder.
void UploadFiles(HWND owner, const std::vector<std::string>& paths, const std::string& baseFolder,
                 const FollowedLinks& links);
// Uploads the folder's content including subfolders. Links aren't followed, since the files were created from a
// template that may come from others. Returns whether everything was uploaded.
bool UploadFolder(HWND owner, const std::string& folder);
