/*
 * Runs a dialog whose rows of buttons replace placeholders of its template, and whose fields show
 * and set items of the document. A clicked button is handled by the dialog if it knows the
 * command, otherwise by the top-level window. A number typed into a field is put into its item,
 * which is then invoked; showValue() brings changes back from the document into the fields.
 */
#include "tools/KVect5/palette/palette_page.h"

#include "platform/classes/cmd_ui.h"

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
        rows.back()->Create(*this, GetTopLevel(*this), row, takeRoom(row.place));
    }
    for (const ValueLook& value : look.values)
        values.push_back(std::make_unique<ValueField>(value));
    return CDialog::OnInitDialog();
}

RECT PalettePage::takeRoom(int control) {
    const HWND room = GetDlgItem(*this, control);
    // The position has to be read before the placeholder is destroyed. It is in screen
    // coordinates, so both corners are converted to those of the dialog.
    RECT place = GetWindowRect(room);
    MapWindowPoints(nullptr, *this, reinterpret_cast<POINT*>(&place), 2);
    DestroyWindow(room);
    return place;
}

// ---- values ---------------------------------------------------------------------------------------------------------

void PalettePage::connect(const Holder<HostState>& commandsOfDocument, const LengthUnit& unit) {
    // While this is null, OnCommand ignores changes in the fields, so placing them can't write to
    // the previous document.
    commands.reset();
    for (const auto& value : values)
        value->place(*this, unit, ValueField::Enter::takesOver);
    commands = commandsOfDocument;
    for (const auto& value : values)
        value->show(commands ? commands->number(value->look.item) : 0);
}

void PalettePage::showValue(int item) {
    for (const auto& value : values)
        if (commands && value->look.item == item) value->show(commands->number(item));
}

Answer PalettePage::OnCommand(UINT id, int code, HWND control) {
    if (code == BN_CLICKED) {
        const HWND window = GetTopLevel(*this);
        const bool isOwn = HandleCommand({.id = id, .purpose = CommandRequest::Ask});
        const Answer answer =
            isOwn ? CDialog::OnCommand(id, code, control) : Answer(SendMessage(window, WM_COMMAND, id));
        SetFocus(window); // returns the focus to the page
        return answer;
    }
    for (const auto& value : values) {
        if (!commands || control != *value || code != EN_CHANGE || !value->isChosen()) continue;
        // The value must be in the item before the item is invoked.
        commands->put(value->look.item, value->data());
        commands->invoke(value->look.item);
    }
    return CDialog::OnCommand(id, code, control);
}

// ---- the page's own buttons and check boxes -------------------------------------------------------------------------

void PalettePage::OnIdleUpdateCmdUI() {
    if (CWnd* window = FromHandle(GetTopLevel(*this))) UpdateDialogControls(*this, *window, false);
    for (const auto& value : values) {
        const bool isUsable = commands && commands->value(value->look.item) & IVnxUIManager::enabled;
        // This runs whenever the program is idle, so the state is only set if it differs. Without
        // a document, the fields are disabled.
        if (isUsable != IsWindowEnabled(*value)) EnableWindow(*value, isUsable);
    }
}
