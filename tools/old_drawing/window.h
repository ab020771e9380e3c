// Shows a drawing in the engine's own views, to look at it and to try them.
#pragma once

#include <span>
#include <string>

#include "v3_engine/document/document.h"

extern const char windowUsage[];

// The words come behind "window". Returns when the first window is closed; false: something in them can't be done.
bool showDrawing(const std::string& file, CV3Document& document, std::span<const std::string> words);
