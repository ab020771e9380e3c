// Loads pictures from files, rotated upright according to their metadata. Can be called on any thread.
#pragma once

#include <stop_token>
#include <string>

#include "browser_core/events.h"
#include "browser_core/thumbnails/context.h"

// Returns the preview from memory or from the cache file, or makes and stores a new one. 0: none can be made.
HIMAGE previewOf(const std::string& path, const Context::Previews& previews);
// Only from memory or from the cache file.
HIMAGE keptPreviewOf(const std::string& path, const Context::Previews& previews);
// These always make a new preview, and store it if the picture isn't damaged. paintPreviewOf() is for drawings whose
// files contain no preview, and takes longer.
HIMAGE makePreviewOf(const std::string& path, const Context::Previews& previews);
HIMAGE paintPreviewOf(const std::string& path, const Context::Previews& previews, const std::stop_token& stop = {});

// Returns false if the file can't be opened. The result may lack an image nevertheless, if loading it has failed.
// 24-bit bitmaps are reduced to `room`.
bool readWhole(const std::string& path, KpxImageRoom room, KpxLoadedImage& result, std::stop_token stop = {});
void freeLoaded(KpxLoadedImage& image);
