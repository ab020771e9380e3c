/*
 * Registers the window classes of all controls in one pass, followed by two that control_classes.h
 * doesn't declare, registerDialog() and registerMessageContent(). A control left out here can't be
 * created by its class name.
 */
#include "platform/windows/controls/control_classes.h"

#include "platform/windows/controls/control.h"
#include "platform/windows/dialogs/dialog_window.h"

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
