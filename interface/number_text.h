// Numbers as fields show them and as people type them, always with a point.
#pragma once

#include <string>
#include <string_view>

// One number in a text such as "%3.0f%%": width, digits behind the point, and what stands around. A percent sign that
// begins nothing is left out. An empty format means "%10.4f".
std::string formatNumber(std::string_view format, float value);
// The number at the beginning, with a comma or a point; 0 where there is none.
float parseTypedNumber(std::string_view text);
