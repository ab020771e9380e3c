// Libraries that the program opens by name when it needs them, so that somebody may have left them out or lost them.
#pragma once

#include <string>

#include "platform/base/types.h"

bool IsInstalled(const std::string& library); // "KTools5"
// Tells that the one is missing which reads such files; "" when it isn't, and for files that nobody reads.
std::string MissingPartFor(const std::string& path);
std::string WhyNotOpened(const std::string& path);  // a sentence for who has tried; "": nobody knows
std::string NotOpenedText(const std::string& path); // with the file's name, and why
void TellNotOpened(HWND owner, const std::string& path);
std::string PagesMissingText(const std::string& path); // of a drawing that was opened; "": all of it is there
bool CanPrint(HWND owner, const std::string& title);   // False: the part is missing, and the user has been told
