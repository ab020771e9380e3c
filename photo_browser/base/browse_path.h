// Shows paths that somebody has named, typed or dropped.
#pragma once

#include "photo_browser/base/panes.h"

// A folder, or a file that gets the focus in its folder. False: that can't be done, and the user has been told why.
bool BrowseTo(BrowserPane& browser, const std::string& path);
std::string GetReasonAgainst(const std::string& path); // why nothing can be shown there; "": it is there
