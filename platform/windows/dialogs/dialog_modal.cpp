// Runs modal dialogs.
#include <utility>

#include "platform/base/message_queue.h"
#include "platform/windows/dialogs/dialog_window.h"
#include "platform/windows/input_queue.h"
#include "platform/windows/menu.h"
#include "platform/windows/menu_popup.h"
#include "platform/windows/modal_loop.h"

static thread_local HWND modalDialog = nullptr;

HWND GetModalDialog() { return modalDialog; }

bool IsUserElsewhere(HWND before, HWND owner) {
    const HWND active = GetForegroundWindow(), home = GetTopLevel(owner);
    for (HWND window = active; window; window = GetParent(window))
        if (window == before || window == home) return false;
    return active;
}

intptr_t RunModalDialog(HWND window, const std::function<bool(MSG&)>& beforeKeys) {
    auto* dialog = controlAs<Dialog>(window);
    if (!dialog) return -1;
    HWND owner = GetParent(window), focusBefore = GetFocus();
    bool ownerWasEnabled = owner && IsWindowEnabled(owner);
    if (ownerWasEnabled) EnableWindow(owner, false);
    // The user mustn't close the window of an open menu: the caller of TrackPopupMenu() needs it after the dialog.
    HWND menuWindow = GetTopLevel(ownerOfRunningMenu());
    bool menuWindowWasEnabled = menuWindow && IsWindowEnabled(menuWindow);
    if (menuWindowWasEnabled) EnableWindow(menuWindow, false);
    EndMenu(); // otherwise it would get the dialog's clicks
    InputQueue::instance().noteDialog(window);
    if (!dialog->ended) ShowWindow(window, SW_SHOW);

    ModalLoop loop;
    loop.done = [&] { return !IsWindow(window) || controlAs<Dialog>(window)->ended; };
    loop.translate = [&](MSG& message) {
        return (beforeKeys && beforeKeys(message)) || IsDialogMessage(window, message);
    };
    loop.idleTarget = owner;
    loop.idleReason = MSGF_DIALOGBOX;
    loop.idleSender = window;
    const HWND below = std::exchange(modalDialog, window);
    bool finished = loop.run();
    modalDialog = below;
    // While the dialog worked, the user may have gone on in another window, which keeps the keys. If the dialog was
    // destroyed, that window may have become active without him.
    const bool leavesKeys = IsWindow(window) && IsUserElsewhere(window, owner);

    // The owner is enabled before the dialog is hidden. Otherwise another program would come to the front.
    if (ownerWasEnabled) EnableWindow(owner, true);
    if (menuWindowWasEnabled) EnableWindow(menuWindow, true);
    intptr_t result = -1;
    if (IsWindow(window)) {
        dialog = controlAs<Dialog>(window);
        if (finished) result = dialog->result;
        dialog->ended = false;
        ShowWindow(window, SW_HIDE);
    }
    if (leavesKeys) return result;
    if (owner) SetActiveWindow(owner);
    if (IsWindow(focusBefore) && IsWindowVisible(focusBefore)) SetFocus(focusBefore);
    return result;
}

intptr_t DialogBoxIndirectParam(const DialogTemplate& description, HMODULE module, HWND owner, DLGPROC procedure,
                                LPARAM parameter) {
    HWND dialog = CreateDialogIndirectParam(description, module, owner, procedure, parameter);
    if (!dialog) return -1;
    intptr_t result = RunModalDialog(dialog);
    DestroyWindow(dialog);
    return result;
}

intptr_t DialogBoxParam(HMODULE module, UINT id, HWND owner, DLGPROC procedure, LPARAM parameter) {
    auto description = LoadDialogTemplate(module, id);
    return description ? DialogBoxIndirectParam(*description, module, owner, procedure, parameter) : -1;
}
