// Where pictures, albums and search results are kept at first.
#pragma once

#include <string>

#include "platform/base/types.h"

struct StartFolders {
    std::string pictures, albums, results;
};
// The user says where the pictures are; the others lie beside them. Changes nothing and makes no folder.
StartFolders AskForStartFolders(HWND owner);
