// The conversion step that changes tones, colours and sharpness.
#pragma once

#include "photo_browser/filters/picture_filter.h"

const PictureFilter& AdjustFilter();
