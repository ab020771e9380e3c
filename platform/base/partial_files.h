// Temporary files of saves in progress. Each is hidden, lies beside its target and is locked by its writer. If a writer
// was killed, its file is deleted when the next file is written in that folder.
#pragma once

#include <string>

#pragma GCC visibility push(default)
std::string partialName(const std::string& file); // a new name at each call
#pragma GCC visibility pop
void lockPartial(int descriptor);
void removeLeftPartials(const std::string& folder); // does nothing if this folder was checked a moment ago
