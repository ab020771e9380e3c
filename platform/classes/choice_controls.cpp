/*
 * Finds the edit field of a combo box by looking for the child window with the id comboEditId.
 */
#include "platform/classes/choice_controls.h"

#include "platform/windows/dialogs/dialog.h"

HWND CComboBox::GetEdit() const { return GetDlgItem(*this, comboEditId); }
