// Pictures that are drawn with the look's own elements instead of an icon.
#pragma once

#include <string_view>

#include "platform/base/types.h"

// "tab-checks": three check boxes for tabs (off, on, always on), 13 wide each, with the mask colour 192,192,192 around.
HBITMAP drawnPicture(std::string_view name); // null for an unknown name
