// The order of controls in a dialog, for the Tab key, groups of radio buttons and access keys. The children of a window
// with WS_EX_CONTROLPARENT take part in the order of the surrounding dialog.
#pragma once

#include <vector>

#include "platform/windows/window.h"

#pragma GCC visibility push(default)

HWND GetNextDlgTabItem(HWND dialog, HWND control, bool previous);
HWND GetNextDlgGroupItem(HWND dialog, HWND control, bool previous);
void focusControl(HWND control); // like the Tab key, it selects the whole text of an edit field

#pragma GCC visibility pop

std::vector<HWND> controlsInOrder(HWND dialog); // all visible and enabled controls, including nested ones
std::vector<HWND> groupOf(HWND control);        // all siblings from one control with WS_GROUP to the next
void chooseInGroup(HWND radioButton);           // checks this radio button and unchecks all others of its group
// The control that follows the label with this access key.
HWND controlOfLetter(HWND dialog, char32_t letter, HWND after);
