// Pictures from cameras, cards and any other folder.
#pragma once

#include "photo_browser/base/app_context.h"

// Asks for the card when none is there. Target: the first choice for where they go.
void ImportPictures(HWND owner, CAppContext& context, const std::string& target);
// For a card that was just put in.
void ImportFromVolume(const std::string& volume, const std::string& target);
