// Shows a drawing in the views of its own engine, for trying them.
#pragma once

#include <span>
#include <string>

#include "v3_engine/document/document.h"

extern const char windowUsage[];

// `words` are the arguments of the command "window". Returns when the first window is closed; false if an argument is
// invalid.
bool showDrawing(const std::string& file, CV3Document& document, std::span<const std::string> words);
