/*
 * Calls the registration functions of the controls, the dialog and the message content, so that a
 * single call of registerControls() covers them. A new class needs its call added here.
 */
#include "platform/windows/control_classes.h"

#include "platform/windows/control.h"
#include "platform/windows/dialog_window.h"

void registerControls() {
    registerStatic();
    registerButton();
    registerEdit();
    registerListBox();
    registerComboBox();
    registerScrollBar();
    registerTrackBar();
    registerUpDown();
    registerProgress();
    registerToolTip();
    registerStatusBar();
    registerTabControl();
    registerHeader();
    registerListView();
    registerTreeView();
    registerToolBar();
    registerReBar();
    registerCalendar();
    registerDatePicker();
    registerDialog();
    registerMessageContent();
}
