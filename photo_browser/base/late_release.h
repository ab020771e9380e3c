// Pictures that nobody needs any more. To give the memory of a large one back takes as long as showing the next one,
// which somebody may be waiting for.
#pragma once

#include "imaging/core/owned_image.h"

void ReleaseLater(OwnedImage image); // main thread
