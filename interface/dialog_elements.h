// Templates of dialogs, changed before they are built: see CDialog::PrepareTemplate().
#pragma once

#include "platform/windows/dialogs/dialog_template.h"

DialogElement* FindElement(std::vector<DialogElement>& elements, int id); // also inside of others; null: there is none

void RemoveElement(std::vector<DialogElement>& elements, int id);

// At the left edge, for a CFileStripPanel.
void MakeRoomForStrip(DialogTemplate& description);
