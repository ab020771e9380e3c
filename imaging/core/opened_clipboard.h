// Opens the clipboard, and closes it in the destructor. Converts to false if another program has opened it.
#pragma once

#include "platform/objects/clipboard.h"

class OpenedClipboard {
public:
    explicit OpenedClipboard(HWND owner)
        : open(OpenClipboard(owner)) {}
    ~OpenedClipboard() {
        if (open) CloseClipboard();
    }
    OpenedClipboard(const OpenedClipboard&) = delete;
    explicit operator bool() const { return open; }

private:
    const bool open;
};
