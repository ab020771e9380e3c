// Places pictures from files: a drag pulls the frame open, with Ctrl in the picture's own proportions, and a click
// shows it in its own size.
#pragma once

#include "v3_engine/editing/editor.h"

// Null: it can't be read.
std::shared_ptr<V3Editor> placePicture(const std::string& path, CV3DocData& document, V3EditView& view);
// The user chooses the file. Null: none, or it can't be read, which he knows then.
std::shared_ptr<V3Editor> makePicture(CV3DocData& document, V3EditView& view);
