// Runs a slide show in a window of its own over the whole screen.
#pragma once

#include "photo_browser/base/slide_show_params.h"

std::string RunSlideShow(CAppContext& context, SlideList& slides, const SlideShowParams& params);
