// Creates the editors for new objects of each kind, and for existing objects.
#pragma once

#include "v3_engine/editing/editor.h"

enum class V3Making { line, rectangle, ellipse, star, polygon, picture, frameText, artisticText, table };

// Returns null if there is no editor for the kind, or if nothing can be drawn on the current layer. Pass the result to
// startEditing().
std::shared_ptr<V3Editor> editorFor(V3Making kind, CV3DocData& document, V3EditView& view);
std::shared_ptr<V3Editor> editorFor(const CV3Place& object, CV3DocData& document, V3EditView& view);

// Returns the editor for a press while nothing is being edited: for the nodes of the selected line if one of its ends
// was pressed; for a guide line on an empty part of the page, if guide lines are visible; otherwise for the selection.
enum class V3Guides { hidden, shown };
std::shared_ptr<V3Editor> editorAt(const V3Mouse& mouse, V3Guides guides, CV3DocData& document, V3EditView& view);
