// Helpers for changing the template of a dialog before it is created, see CDialog::PrepareTemplate().
#pragma once

#include "platform/windows/dialogs/dialog_template.h"

// Searches nested elements, too; null if there is none.
DialogElement* FindElement(std::vector<DialogElement>& elements, int id);

void RemoveElement(std::vector<DialogElement>& elements, int id);

// Reserves space at the left edge for a CFileStripPanel.
void MakeRoomForStrip(DialogTemplate& description);
