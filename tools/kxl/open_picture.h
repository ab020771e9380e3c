// How the tool reads the pictures that it is given.
#pragma once

#include <string>

#include "platform/base/types.h"

// The picture that the browser would show of a file: also the first frame of a FLIC animation and the preview of a
// drawing, which comes as large as it is. 0 when there is none; else the caller's own.
HIMAGE openPicture(const std::string& file);
