#include "tools/KVect5/palette/palette_page.h"

#include "platform/classes/cmd_ui.h"
#include "tools/KVect5/item_commands.h"

const MessageMap& PalettePage::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        on<WM_IDLEUPDATECMDUI>(&PalettePage::OnIdleUpdateCmdUI),
    };
    return map;
}

bool PalettePage::OnInitDialog() {
    for (const CommandRowLook& row : look.rows) {
        rows.push_back(std::make_unique<CommandRow>());
        rows.back()->Create(*this, GetTopLevel(*this), row);
    }
    return CDialog::OnInitDialog();
}

// Buttons and check boxes of the page itself.
Answer PalettePage::OnCommand(UINT id, int code, HWND control) {
    if (code == 0 && findItemCommand(id)) return SendMessage(GetTopLevel(*this), WM_COMMAND, id);
    return CDialog::OnCommand(id, code, control);
}

void PalettePage::OnIdleUpdateCmdUI() {
    if (CWnd* window = FromHandle(GetTopLevel(*this))) UpdateDialogControls(*this, *window, false);
}
