// Plain text to and from the desktop's clipboard.
#pragma once

#include <string>

#pragma GCC visibility push(default)
std::string clipboardText(); // "" when it holds none
void setClipboardText(const std::string& text);
#pragma GCC visibility pop
