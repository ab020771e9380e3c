// Commands for the selected objects. Each is one undo step. Without a selection they do nothing.
#pragma once

#include <functional>

#include "v3_engine/document/document_data.h"

void moveSelection(CV3DocData& document, POINT by);
void scaleSelection(CV3DocData& document, const RECT& from, const RECT& to);
void rotateSelection(CV3DocData& document, POINT center, float degrees);
void mirrorSelection(CV3DocData& document, POINT a, POINT b); // about the line through a and b
void deleteSelection(CV3DocData& document);

// Inserts copies directly above or below the originals, which stay selected.
enum class CopySide { below, above };
void duplicateSelection(CV3DocData& document, CopySide side);
// Arranges copies in rows and columns. The original selection is counted, as the first in both. `progress` is called
// with the completed part, from 0 to 1.
void repeatSelection(CV3DocData& document, SIZE count, SIZE distance, const std::function<void(double)>& progress = {});

// Returns false if there are less than two objects that aren't in a group.
bool groupSelection(CV3DocData& document);
// Returns false unless exactly one normal group is selected. Combined groups and blends aren't ungrouped.
bool ungroupSelection(CV3DocData& document);
