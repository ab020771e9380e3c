// The order of controls in a dialog: Tab stops, groups of radio buttons, letters. Children of a window with
// WS_EX_CONTROLPARENT stand in the order of the dialog around it.
#pragma once

#include <vector>

#include "platform/windows/window.h"

#pragma GCC visibility push(default)

HWND GetNextDlgTabItem(HWND dialog, HWND control, bool previous);
HWND GetNextDlgGroupItem(HWND dialog, HWND control, bool previous);

#pragma GCC visibility pop

std::vector<HWND> controlsInOrder(HWND dialog); // visible and enabled ones with all that stand inside of others
std::vector<HWND> groupOf(HWND control);        // the siblings between two WS_GROUP styles
void chooseInGroup(HWND radioButton);           // this one on, all others off
void focusControl(HWND control);                // as the Tab key does it: all of a field's text is selected
HWND controlOfLetter(HWND dialog, char32_t letter, HWND after); // the control behind a label with that letter
