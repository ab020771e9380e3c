// The context menu of edit fields.
#include "Platform_texts_ids.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/controls/edit_control.h"
#include "platform/windows/controls/text_clipboard.h"
#include "platform/windows/menu.h"
#include "platform/windows/resources.h"

void Edit::contextMenu(POINT screen) {
    // WM_CONTEXTMENU gives -1, -1 when the menu was opened with the keyboard. The menu then
    // appears at the caret.
    if (screen.x == -1 && screen.y == -1) {
        screen = pointOf(content.caret);
        ClientToScreen(window, &screen);
    } else {
        // Has to precede the question for the selection below, so that the items match the
        // selection that this click leaves.
        takeKeys();
        selectNumber();
    }
    HMENU menu = LoadMenu(platformResources(), Platform_ids::EditMenu);
    bool selected = content.hasSelection(), writable = !readOnly();
    // Undo, cut, paste and delete change the text, so a read-only field disables them. Cut and
    // copy are also off in password fields, since they would put the text on the clipboard.
    const struct {
        UINT id;
        bool enabled;
    } items[] = {{Platform_ids::EditUndo, writable && content.canUndo()},
                 {Platform_ids::EditCut, writable && selected && !passwordCharacter},
                 {Platform_ids::EditCopy, selected && !passwordCharacter},
                 {Platform_ids::EditPaste, writable && !clipboardText().empty()},
                 {Platform_ids::EditDelete, writable && selected},
                 {Platform_ids::EditSelectAll, !content.text.empty()}};
    for (auto [id, enabled] : items)
        EnableMenuItem(menu, id, enabled ? MF_ENABLED : MF_GRAYED);
    // TPM_RETURNCMD makes the call wait and return the chosen id instead of sending a WM_COMMAND;
    // it is 0 if the menu was closed without a choice.
    intptr_t chosen = TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON, screen.x, screen.y, window);
    DestroyMenu(menu);
    switch (chosen) {
    case Platform_ids::EditUndo: SendMessage(window, EM_UNDO); break;
    case Platform_ids::EditCut: SendMessage(window, WM_CUT); break;
    case Platform_ids::EditCopy: SendMessage(window, WM_COPY); break;
    case Platform_ids::EditPaste: SendMessage(window, WM_PASTE); break;
    case Platform_ids::EditDelete: SendMessage(window, WM_CLEAR); break;
    case Platform_ids::EditSelectAll: SendMessage(window, EM_SETSEL, 0, -1); break;
    }
}
