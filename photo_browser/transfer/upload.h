// Opens the dialog that sends files to a server, and returns when the user has closed it.
#pragma once

#include <string>
#include <vector>

#include "photo_browser/transfer/upload_list.h"

// Names on the server begin behind the base folder.
void UploadFiles(HWND owner, const std::vector<std::string>& paths, const std::string& baseFolder,
                 const FollowedLinks& links);
// All that it holds, with everything below, but nothing that lies elsewhere: a template of others has filled it.
// True: everything is on the server.
bool UploadFolder(HWND owner, const std::string& folder);
