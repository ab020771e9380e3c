// Changes to the image of the one picture that is selected, each as a step that can be undone. Without such a picture,
// and when the user thinks better of it, nothing happens.
#pragma once

#include <functional>

#include "imaging/core/owned_image.h"

class IVnxDocument;

void applyEffect(IVnxDocument& document, int command); // ObjectCommands::firstEffect to lastEffect
void adjustPicture(IVnxDocument& document);            // by the host's dialog

using ImageChange = std::function<OwnedImage(HIMAGE image)>; // an empty one changes nothing
void changePicture(IVnxDocument& document, uint32_t stepName, const ImageChange& change);
