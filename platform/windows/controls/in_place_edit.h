// A field over a name in a list or tree, to change it where it stands.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/windows/window.h"

struct InPlaceEdit {
    RECT place; // in the owner's client area; the field grows with its text up to the owner's edge
    int id = 1;
    size_t selected = std::string::npos; // bytes from the start: a file's name without its ending
};

// Enter and the loss of the focus accept the text; Escape gives it up, and so does an owner that is hidden or goes
// away. The field is gone when done() is called, once. Gives the field, so that callers may limit or check what is
// typed.
HWND editInPlace(HWND owner, std::string_view text, const InPlaceEdit& options,
                 std::function<void(bool accepted, const std::string& text)> done);
