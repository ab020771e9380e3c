// Changes the image of the selected picture, each time with an undo step. Does nothing if not exactly one picture is
// selected, or if the user cancels.
#pragma once

#include <functional>

#include "imaging/core/owned_image.h"

class IVnxDocument;

void applyEffect(IVnxDocument& document, int command); // `command`: ObjectCommands::firstEffect to lastEffect
void adjustPicture(IVnxDocument& document);            // with the host's dialog

using ImageChange = std::function<OwnedImage(HIMAGE image)>; // returns an empty image to change nothing
void changePicture(IVnxDocument& document, uint32_t stepName, const ImageChange& change);
