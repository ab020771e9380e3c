// Keeps copies of unsaved documents when the desktop session ends, since the user can't be asked then. The next start
// tells the user where they are.
#pragma once

#include <string>

// Returns the path of a file that doesn't exist yet.
std::string PathForUnsaved(const std::string& name, const std::string& extension);
void NoteUnsaved(const std::string& path); // to be called after the file was written
std::string TakeUnsavedNotice();           // returns the message for the user and clears it; "" if there is none
