// What is done to the selected objects. Each is one undo step; without a selection nothing happens.
#pragma once

#include <functional>

#include "v3_engine/document/document_data.h"

void moveSelection(CV3DocData& document, POINT by);
void scaleSelection(CV3DocData& document, const RECT& from, const RECT& to);
void rotateSelection(CV3DocData& document, POINT center, float degrees);
void mirrorSelection(CV3DocData& document, POINT a, POINT b); // about the line through them
void deleteSelection(CV3DocData& document);

// Copies lie directly above or below the objects that they show, which stay selected.
enum class CopySide { below, above };
void duplicateSelection(CV3DocData& document, CopySide side);
// Rows and columns of copies, counted with the selection itself in the corner. Told how much is done, from 0 to 1.
void repeatSelection(CV3DocData& document, SIZE count, SIZE distance, const std::function<void(double)>& progress = {});

// False when there is nothing to group: a single object, or one group alone.
bool groupSelection(CV3DocData& document);
// False when it isn't exactly one group. Combined ones and blends stay.
bool ungroupSelection(CV3DocData& document);
