// The preview of a drawing that is packed as a ZIP archive.
#pragma once

#include <string_view>

#include "platform/base/memory_block.h"

// A packed bitmap (header, colours, rows) in a block that the caller frees; null when there is none.
extern "C" __attribute__((visibility("default"))) HGLOBAL Kmf40_LoadPreviewData(const char* path);

// The same from the content of a bitmap file.
HGLOBAL packedBitmap(std::string_view bitmapFile);
