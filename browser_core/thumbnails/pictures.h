// Pictures read from their files, standing upright. From any thread.
#pragma once

#include <stop_token>
#include <string>

#include "browser_core/events.h"
#include "browser_core/thumbnails/context.h"

// Found among the recent ones or in the cache file, else made and put there. 0 = the file gives none.
HIMAGE previewOf(const std::string& path, const Context::Previews& previews);
HIMAGE keptPreviewOf(const std::string& path, const Context::Previews& previews); // only found
// Only made, and put there. Drawings without a preview of their own take longer, and are left to the second.
HIMAGE makePreviewOf(const std::string& path, const Context::Previews& previews);
HIMAGE paintPreviewOf(const std::string& path, const Context::Previews& previews, const std::stop_token& stop = {});

// False when there is nothing of the kind; an image may still be missing. Bitmaps come reduced to the room.
bool readWhole(const std::string& path, KpxImageRoom room, KpxLoadedImage& result, std::stop_token stop = {});
void freeLoaded(KpxLoadedImage& image);
