// A row of buttons in the palette, created from a menu and a strip of pictures. It replaces a placeholder in a dialog.
#pragma once

#include "interface/image_list_toolbar.h"

struct CommandRowLook {
    int place;     // the ID of the placeholder
    UINT menu;     // has one item for each button
    UINT pictures; // in the order of the menu
};

class CommandRow : public CImageListToolBar {
public:
    void Create(HWND dialog, HWND commandTarget, const CommandRowLook& look, const RECT& place);
};
