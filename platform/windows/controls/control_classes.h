// Functions that register the window class of each control.
#pragma once

// registerControls() calls each of these functions, so a new control needs both a declaration here
// and a call there. None of them reports a failure.
void registerStatic();
void registerButton();
void registerEdit();
void registerListBox();
void registerComboBox();
void registerScrollBar();
void registerTrackBar();
void registerUpDown();
void registerProgress();
void registerToolTip();
void registerStatusBar();
void registerTabControl();
void registerHeader();
void registerListView();
void registerTreeView();
void registerToolBar();
void registerReBar();
void registerCalendar();
void registerDatePicker();
