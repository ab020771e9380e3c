// Reads the preview of a drawing that is stored as a ZIP archive.
#pragma once

#include <string_view>

#include "platform/base/memory_block.h"

// Returns a packed bitmap (header, colours, rows) in a memory block that the caller must free; null if there is none.
extern "C" __attribute__((visibility("default"))) HGLOBAL Kmf40_LoadPreviewData(const char* path);

// Converts the content of a bitmap file to such a block.
HGLOBAL packedBitmap(std::string_view bitmapFile);
