// Keeps copies of unsaved documents when the desktop session ends, since the user can't be asked then. The next start
// tells the user where they are.
#pragma once

#include <string>

// Creates an empty file, so that no other program takes the same name, and returns its path.
std::string PathForUnsaved(const std::string& name, const std::string& extension);
// Whether the file lies in the hidden folder of these copies.
bool IsUnsavedCopy(const std::string& path);
void NoteUnsaved(const std::string& path, bool isSaved); // deletes the file if saving the document to it has failed
std::string TakeUnsavedNotice(); // returns the message for the user and clears it; "" if there is none
