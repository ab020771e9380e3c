// Gradients as pieces of one colour, for devices and files that know no others.
#pragma once

#include <functional>

#include "platform/graphics/gdi.h"
#include "platform/graphics/mapping.h"

using GradientPiece = std::function<void(std::span<const POINT> corners, COLORREF color)>;

// Cut in pixels, a gradient looks the same whatever its units were.
std::vector<TRIVERTEX> onDevice(const Mapping& mapping, std::span<const TRIVERTEX> corners);

// The mesh must name corners that exist.
void cutGradient(std::span<const TRIVERTEX> corners, std::span<const DWORD> mesh, UINT mode,
                 const GradientPiece& piece);
