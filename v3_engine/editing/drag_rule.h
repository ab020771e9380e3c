// Computes how a frame of four corners changes when one of its handles is dragged.
#pragma once

#include <optional>

#include "v3_engine/geometry/points.h"

// parallel: the sides keep their directions, and the opposite corner or side stays; free: only the dragged corner or
// side moves.
enum class FrameDrag { parallel, free };

// Handles are numbered as for handlePoint(). nullopt if the sides would cross or lie on each other.
std::optional<Frame> dragHandle(const Frame& frame, int handle, POINT to, FrameDrag drag);
