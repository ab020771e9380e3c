#include "browser_core/thumbnails/upright.h"

Orientation Orientation::of(const std::string&, int) { return {}; }
HIMAGE Orientation::apply(HIMAGE image) const { return image; }
