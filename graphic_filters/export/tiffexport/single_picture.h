// True if the page shows one picture and nothing else.
#pragma once

#include "common/graphic_filters.h"

bool isSinglePicture(const GraphicPage& page);
