// Converts numbers to the text of fields, always with a decimal point, and typed texts to numbers.
#pragma once

#include <string>
#include <string_view>

// The format contains one number, such as "%3.0f%%": width, decimals and surrounding text. A percent sign that doesn't
// begin a number is dropped. An empty format means "%10.4f".
std::string formatNumber(std::string_view format, float value);
// Reads the number at the beginning, with a decimal comma or point; 0 if there is none.
float parseTypedNumber(std::string_view text);
