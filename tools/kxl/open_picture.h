// Loads the pictures that are passed to the tool.
#pragma once

#include <string>

#include "platform/base/types.h"

// Returns the picture that the browser would show for a file, including the first frame of a FLIC animation and the
// preview of a drawing in its stored size. The caller owns it. 0 if there is none.
HIMAGE openPicture(const std::string& file);
