// A dialog as its resource describes it: rows, columns and groups of controls. Where they stand is worked out from the
// fonts when the dialog opens (dialog_layout.h). Code may also build one by itself.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

struct DialogElement {
    // Pages: its children stand in the same place, and ShowDialogPage() says which one is seen.
    enum Kind : BYTE { Control, Row, Column, Columns, Group, Buttons, Pages };
    enum Flag : UINT {
        Stretch = 1, // takes the width that is left over
        Fixed = 2,   // also a column among others
        Left = 4,    // among the buttons of a dialog: stands at the left end
        Even = 8,    // a row whose children are equally wide
        Grow = 32,   // takes the height that is left over
        Line = 64    // a line above the buttons
    };
    Kind kind = Control;
    int id = -1;
    DWORD style = 0;
    UINT flags = 0;
    int width = 0, height = 0, lines = 0; // pixels at 96 dpi; 0 = as large as the content
    std::string windowClass;
    std::string text; // "#123": picture 123 of the same library
    std::vector<DialogElement> children;
};

struct DialogTemplate {
    enum Flag : UINT {
        Page = 1,      // stands in another window: no caption
        Resizable = 2, // the layout follows the size
        Anchored = 4,  // can be sized as well, but the program moves the controls
        NoClose = 8
    };
    UINT flags = 0;
    int width = 0, height = 0; // of the whole window, at least
    int mostWidth = 0;         // of a page whose place is given; 0: as its controls need
    std::string title;
    std::vector<DialogElement> children;
};

std::optional<DialogTemplate> LoadDialogTemplate(HMODULE module, UINT id);

#pragma GCC visibility pop

std::optional<DialogTemplate> readDialogTemplate(std::span<const uint8_t> bytes); // nothing when damaged
