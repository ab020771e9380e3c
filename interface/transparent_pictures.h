// Pictures with transparent parts: how they are shown, and how changes leave them what they are.
#pragma once

#include <functional>

#include "imaging/core/owned_image.h"

OwnedImage OverWhite(HIMAGE image);    // none: all of it is opaque
OwnedImage InTrueColors(HIMAGE image); // for effects; an opaque image that has them is given once more
// What becomes free is transparent. Every other picture is only changed, and white there.
OwnedImage ChangedWithTransparency(HIMAGE image, const std::function<OwnedImage(HIMAGE)>& change);
enum class EmptyCorners { Keep, Cut };
OwnedImage TurnedWithTransparency(HIMAGE image, double degrees, EmptyCorners corners); // clockwise
// A part of it has been changed: where something is transparent, the part tells now what is so at its place.
void TakeTransparencyOfPart(HIMAGE image, const RECT& place, HIMAGE part);
void KeepTransparency(HIMAGE from, HIMAGE to); // where its result has none of its own, in the same size
