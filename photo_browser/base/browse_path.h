// Shows paths that were passed to the program, typed or dropped.
#pragma once

#include "photo_browser/base/panes.h"

// Shows a folder, or the folder of a file with the focus on that file. If this fails, tells the user why and returns
// false.
bool BrowseTo(BrowserPane& browser, const std::string& path);
std::string GetReasonAgainst(const std::string& path); // returns why the path can't be shown, or "" if it can
