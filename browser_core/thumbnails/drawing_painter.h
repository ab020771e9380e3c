// Draws previews for drawings whose files contain none. Can be called on any thread.
#pragma once

#include <stop_token>
#include <string>

#include "imaging/core/image_types.h"
#include "platform/base/types.h"

bool canPaintDrawing(const std::string& path); // false also if drawing the unchanged file has failed before

// Draws the first page to fit the box. Returns 0 if the file can't be read, or needs too much time or memory.
HIMAGE paintDrawing(const std::string& path, SIZE box, const std::stop_token& stop = {});
