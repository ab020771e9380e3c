// Opens the file of a drawing. Large ones take seconds: meanwhile the owner is drawn, a small window tells why it
// waits, and the user may give up.
#pragma once

#include <string>

#include "platform/objects/unknown.h"

struct OpenedDrawing {
    Holder<IUnknown> document; // null: it can't be read
    bool isGivenUp = false;
};
OpenedDrawing OpenDrawing(HWND owner, const std::string& path);
