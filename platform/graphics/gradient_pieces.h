// Divides gradients into areas of a single colour, for devices and file formats that don't support gradients.
#pragma once

#include <functional>

#include "platform/graphics/gdi.h"
#include "platform/graphics/mapping.h"

using GradientPiece = std::function<void(std::span<const POINT> corners, COLORREF color)>;

// Converts the corners to device pixels, so that a gradient is divided in the same way whatever its units were.
std::vector<TRIVERTEX> onDevice(const Mapping& mapping, std::span<const TRIVERTEX> corners);

// All indices in the mesh must be valid.
void cutGradient(std::span<const TRIVERTEX> corners, std::span<const DWORD> mesh, UINT mode,
                 const GradientPiece& piece);
