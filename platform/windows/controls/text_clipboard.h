// Reads and writes plain text on the clipboard.
#pragma once

#include <string>

#pragma GCC visibility push(default)
std::string clipboardText(); // "" if it contains no text
void setClipboardText(const std::string& text);
#pragma GCC visibility pop
