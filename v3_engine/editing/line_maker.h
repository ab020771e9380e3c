// Draws lines: each click or drag goes on from where the last one ended, until the line is closed, a double click ends
// it, or somebody does something else.
#pragma once

#include "v3_engine/editing/editor.h"

std::shared_ptr<V3Editor> makeLine(CV3DocData& document, V3EditView& view);
