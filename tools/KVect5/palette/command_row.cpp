/*
 * Builds a toolbar from a menu and a strip of pictures and stretches it from the placeholder's
 * left edge to the right edge of the dialog.
 */
#include "tools/KVect5/palette/command_row.h"

#include "platform/graphics/scale.h"
#include "platform/windows/dialogs/dialog.h"

void CommandRow::Create(HWND dialog, HWND commandTarget, const CommandRowLook& look, const RECT& place) {
    CImageListToolBar::Create(dialog, commandTarget, look.menu);
    AddImage(look.pictures);
    SendMessage(*this, TB_SETBUTTONSIZE, 0, MAKELPARAM(px(26), px(24)));
    const int toEdge = GetClientRect(dialog).right - place.left; // includes the margin, which a full row needs
    MoveWindow(*this, place.left, place.top, toEdge, place.height(), true);
}
