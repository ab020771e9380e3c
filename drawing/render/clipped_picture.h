// Pictures whose clips leave holes in them.
#pragma once

#include "platform/graphics/metafiles/outline_recorder.h"

// Becomes finer where it is coarse, so that the clip's outline shows, and as small as what is seen. No pixels: nothing
// of it is.
void cutByClips(DrawnPicture& picture);
