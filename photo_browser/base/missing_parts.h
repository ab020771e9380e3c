// Optional libraries, which the program loads by name when it needs them. They may not be installed.
#pragma once

#include <string>

#include "platform/base/types.h"

bool IsInstalled(const std::string& library); // library: for example "KTools5"
// Returns a message if the library that reads such files is missing; otherwise, and for unsupported files, "".
std::string MissingPartFor(const std::string& path);
std::string WhyNotOpened(const std::string& path);  // returns a sentence for the user, or "" if the reason is unknown
std::string NotOpenedText(const std::string& path); // returns a message with the file's name and the reason
void TellNotOpened(HWND owner, const std::string& path);
// For a drawing that was opened without some of its pages; "" if it is complete.
std::string PagesMissingText(const std::string& path);
// If the printing library is missing, tells the user and returns false.
bool CanPrint(HWND owner, const std::string& title);
