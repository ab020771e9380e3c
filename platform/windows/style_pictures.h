// Pictures that are drawn by code, with the elements of the style.
#pragma once

#include <string_view>

#include "platform/base/types.h"

// "tab-checks": three check boxes for tabs (off, on, always on), each 13 pixels wide, with the mask colour 192,192,192
// around them.
HBITMAP drawnPicture(std::string_view name); // null for an unknown name
