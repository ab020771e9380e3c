// Links to pictures, in albums and elsewhere.
#pragma once

#include <string>

// Creates a link with an unused name: "holiday (1).jpg.lnk" in an album, otherwise "Shortcut (1) to holiday.jpg.lnk".
bool makeLink(const std::string& folder, const std::string& target);
void setLinkWords(const char* shortcut, const char* to);
