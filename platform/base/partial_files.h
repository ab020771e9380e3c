// Files that are being written. Until they are complete they stand hidden beside their target, locked by their writer;
// what a writer leaves behind that was killed goes with the next file that is written in the folder.
#pragma once

#include <string>

#pragma GCC visibility push(default)
std::string partialName(const std::string& file); // another one each time
#pragma GCC visibility pop
void lockPartial(int descriptor);
void removeLeftPartials(const std::string& folder); // returns at once when it has just looked there
