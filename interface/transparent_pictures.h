// Helpers for displaying and changing pictures with transparent parts.
#pragma once

#include <functional>

#include "imaging/core/owned_image.h"

OwnedImage OverWhite(HIMAGE image); // null if the whole image is opaque
// 24 bits, as effects need them; returns a copy if the image is opaque and has 24 bits already.
OwnedImage InTrueColors(HIMAGE image);
// Applies a change so that areas that become empty are transparent. Images without transparency are just changed, and
// such areas are white.
OwnedImage ChangedWithTransparency(HIMAGE image, const std::function<OwnedImage(HIMAGE)>& change);
// Returns the turned page without further pages. It has the data of the picture, with a resolution that is turned, too.
OwnedImage TurnedPage(HIMAGE image, int code); // code: as for KblTransformHIMAGE()
enum class EmptyCorners { Keep, Cut };
OwnedImage TurnedWithTransparency(HIMAGE image, double degrees, EmptyCorners corners); // degrees: clockwise
// To be called when a part of the image was replaced: copies the part's transparency to its place in the image, if the
// image has any.
void TakeTransparencyOfPart(HIMAGE image, const RECT& place, HIMAGE part);
void KeepTransparency(HIMAGE from, HIMAGE to); // copies the transparency if the result has none and the same size
