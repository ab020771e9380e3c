// The picture behind the desktop's windows, for each kind of desktop.
#pragma once

#include "platform/shell/desktop_service.h"

Result<void> writeWallpaper(const std::string& picture, WallpaperStyle style);
std::string readWallpaper();
