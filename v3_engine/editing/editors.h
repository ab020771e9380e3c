// Which editor draws new objects of a kind, and which one changes those that are there.
#pragma once

#include "v3_engine/editing/editor.h"

enum class V3Making { line, rectangle, ellipse, star, polygon, picture, frameText, artisticText, table };

// Null where there is none, and where nothing new can be drawn. Give them to startEditing().
std::shared_ptr<V3Editor> editorFor(V3Making kind, CV3DocData& document, V3EditView& view);
std::shared_ptr<V3Editor> editorFor(const CV3Place& object, CV3DocData& document, V3EditView& view);

// Whoever takes a press where nobody edits: an end of the selected line, else the selection, and on the empty page a
// guide if somebody can see it.
enum class V3Guides { hidden, shown };
std::shared_ptr<V3Editor> editorAt(const V3Mouse& mouse, V3Guides guides, CV3DocData& document, V3EditView& view);
