// Reads and changes the wallpaper of the current desktop.
#pragma once

#include "platform/shell/desktop_service.h"

Result<void> writeWallpaper(const std::string& picture, WallpaperStyle style);
std::string readWallpaper();
