// How a frame of four corners follows one of its handles.
#pragma once

#include <optional>

#include "v3_engine/geometry/points.h"

// Either its sides keep their directions, and the corner or side across stays; or only what is dragged moves.
enum class FrameDrag { parallel, free };

// Handles are those of handlePoint(). Nothing: the sides would cross, or lie on each other.
std::optional<Frame> dragHandle(const Frame& frame, int handle, POINT to, FrameDrag drag);
