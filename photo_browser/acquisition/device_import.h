// Imports pictures from cameras, cards or other folders.
#pragma once

#include "photo_browser/base/app_context.h"

// If there is no card, asks the user for it. target: the proposed folder.
void ImportPictures(HWND owner, CAppContext& context, const std::string& target);
// To be called when a card was inserted.
void ImportFromVolume(const std::string& volume, const std::string& target);
