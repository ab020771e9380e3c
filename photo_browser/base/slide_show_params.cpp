/*
 * Holds the one registered slide show function; registering again replaces it.
 */
#include "photo_browser/base/slide_show_params.h"

namespace {
SlideShowRunner registered;
}

void RegisterSlideShow(SlideShowRunner runner) { registered = std::move(runner); }
SlideShowRunner GetSlideShow() { return registered; }
