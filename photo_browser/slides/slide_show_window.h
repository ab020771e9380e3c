// Runs a slide show in a full-screen window.
#pragma once

#include "photo_browser/base/slide_show_params.h"

std::string RunSlideShow(CAppContext& context, SlideList& slides, const SlideShowParams& params);
