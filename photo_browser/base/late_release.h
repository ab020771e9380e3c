// Frees images in the background. Freeing a large image takes as long as showing the next one, so it mustn't delay
// that.
#pragma once

#include "imaging/core/owned_image.h"

void ReleaseLater(OwnedImage image); // main thread
