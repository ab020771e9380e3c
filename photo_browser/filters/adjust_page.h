// Tones and sharpness of each picture.
#pragma once

#include "photo_browser/filters/picture_filter.h"

const PictureFilter& AdjustFilter();
