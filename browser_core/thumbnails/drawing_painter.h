// Small pictures of drawings whose files bring none along. From any thread.
#pragma once

#include <stop_token>
#include <string>

#include "imaging/core/image_types.h"
#include "platform/base/types.h"

bool canPaintDrawing(const std::string& path); // false also for one that was tried in vain and hasn't changed since

// Its first page within the box. 0: it can't be read, or takes longer or more memory than a small picture is worth.
HIMAGE paintDrawing(const std::string& path, SIZE box, const std::stop_token& stop = {});
