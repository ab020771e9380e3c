// Imports pictures from cameras, cards or other folders.
#pragma once

#include "photo_browser/acquisition/device_import_dialog.h"

// If there is no card, asks the user for it. target: the proposed folder.
ImportedPictures ImportPictures(HWND owner, CAppContext& context, const std::string& target);
// To be called when a card was inserted.
void ImportFromVolume(const std::string& volume, const std::string& target);
