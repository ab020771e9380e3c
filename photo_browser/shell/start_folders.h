// The initial folders of pictures, albums and search results.
#pragma once

#include <string>

#include "platform/base/types.h"

struct StartFolders {
    std::string pictures, albums, results;
};
// Lets the user choose the folder of pictures; the others are proposed beside it. Doesn't create folders or change
// settings.
StartFolders AskForStartFolders(HWND owner);
