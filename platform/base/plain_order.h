// The sort order of English texts, also used where the user's language isn't installed.
#pragma once

#include <string>
#include <string_view>

// A sort key to be compared byte by byte. Letters count first, then accents, then case, with lower case first.
std::string plainOrderKey(std::string_view text);
