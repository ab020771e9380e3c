// Applies clips to imported pictures.
#pragma once

#include "platform/graphics/metafiles/outline_recorder.h"

// Makes pixels outside of the clips transparent. A coarse picture is enlarged first, so that the clip has a smooth
// outline; invisible margins are removed. If nothing remains visible, the picture has no pixels afterwards.
void cutByClips(DrawnPicture& picture);
