// A row of buttons in the palette, made from a menu and a strip of pictures. It stands where a dialog keeps room for
// it.
#pragma once

#include "interface/image_list_toolbar.h"

struct CommandRowLook {
    int place;     // the control of the dialog that keeps its room
    UINT menu;     // its items are the buttons
    UINT pictures; // in their order
};

class CommandRow : public CImageListToolBar {
public:
    void Create(HWND dialog, HWND commandTarget, const CommandRowLook& look, const RECT& place);
};
