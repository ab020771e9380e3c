// The description of a dialog in its resource: rows, columns and groups of controls. Positions are calculated from the
// fonts when the dialog is opened (dialog_layout.h). Code can also create a description itself.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

struct DialogElement {
    // Pages: all children occupy the same place, and ShowDialogPage() determines which one is visible.
    enum Kind : BYTE { Control, Row, Column, Columns, Group, Buttons, Pages };
    enum Flag : UINT {
        Stretch = 1, // gets the remaining width
        Fixed = 2,   // keeps its width, also as a column beside others
        Left = 4,    // for a dialog's buttons: aligned on the left
        Even = 8,    // for rows: all children have the same width
        Grow = 32,   // gets the remaining height
        Line = 64    // draws a line above the buttons
    };
    Kind kind = Control;
    int id = -1;
    DWORD style = 0;
    UINT flags = 0;
    int width = 0, height = 0, lines = 0; // in pixels for 96 dpi; 0 = determined by the content
    std::string windowClass;
    std::string text; // "#123" stands for picture 123 of the same library
    std::vector<DialogElement> children;
};

struct DialogTemplate {
    enum Flag : UINT {
        Page = 1,      // embedded in another window, without a caption
        Resizable = 2, // the user can resize it, and the layout is adapted
        Anchored = 4,  // the user can resize it, but the program positions the controls itself
        NoClose = 8
    };
    UINT flags = 0;
    int width = 0, height = 0; // minimum size of the whole window
    int mostWidth = 0;         // for pages with a given width; 0: determined by the controls
    std::string title;
    std::vector<DialogElement> children;
};

std::optional<DialogTemplate> LoadDialogTemplate(HMODULE module, UINT id);

#pragma GCC visibility pop

std::optional<DialogTemplate> readDialogTemplate(std::span<const uint8_t> bytes); // empty if the bytes are damaged
