// What was open with changes when the desktop ended. Nobody can be asked then, so copies are kept, and the next start
// tells where.
#pragma once

#include <string>

std::string PathForUnsaved(const std::string& name, const std::string& extension); // a file that isn't there yet
void NoteUnsaved(const std::string& path);                                         // it has been written
std::string TakeUnsavedNotice();                                                   // for the user, once; "": none
