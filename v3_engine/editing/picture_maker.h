// Asks for a picture's file, then places it: a drag pulls its frame open, with Ctrl in its own proportions, and a click
// shows it in its own size.
#pragma once

#include "v3_engine/editing/editor.h"

std::shared_ptr<V3Editor> makePicture(CV3DocData& document, V3EditView& view); // null: none was chosen, or none is read
