// Places pictures from files. The user drags a frame for the picture, with Ctrl in the proportions of the picture. A
// click places it in its own size.
#pragma once

#include "v3_engine/editing/editor.h"

// Returns null if the file can't be read.
std::shared_ptr<V3Editor> placePicture(const std::string& path, CV3DocData& document, V3EditView& view);
// Lets the user choose the file. Returns null if none was chosen, or after a message if it can't be read.
std::shared_ptr<V3Editor> makePicture(CV3DocData& document, V3EditView& view);
