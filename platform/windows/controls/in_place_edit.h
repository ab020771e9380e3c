// Opens an edit field over a name in a list or tree to change it in place.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/windows/window.h"

struct InPlaceEdit {
    RECT place; // in client coordinates of the owner; the field grows with its text up to the owner's edge
    int id = 1;
    // How many bytes to select from the start: a file's name without its extension.
    size_t selected = std::string::npos;
};

// Enter and losing the focus accept the text. Escape, hiding the owner and destroying it discard it. done() is called
// once, after the field was destroyed. Returns the field, so that callers can limit or check what is typed.
HWND editInPlace(HWND owner, std::string_view text, const InPlaceEdit& options,
                 std::function<void(bool accepted, const std::string& text)> done);
