// Libraries that the program opens by name when it needs them, so that somebody may have left them out or lost them.
#pragma once

#include <string>

#include "platform/base/types.h"

bool IsInstalled(const std::string& library); // "KTools5"
// Tells that the one is missing which reads such files; "" when it isn't, and for files that nobody reads.
std::string MissingPartFor(const std::string& path);
void TellNotOpened(HWND owner, const std::string& path); // and why, when a part is missing
bool CanPrint(HWND owner, const std::string& title);     // False: the part is missing, and the user has been told
