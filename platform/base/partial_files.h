// Temporary files of saves in progress. Each is hidden, lies beside its target and is locked by its writer. If a writer
// was killed, its file is deleted when the same computer writes the next file in that folder. The names tell the
// computer, since the processes and locks of others at the same server can't be seen.
#pragma once

#include <string>

#pragma GCC visibility push(default)
std::string partialName(const std::string& file); // a new name at each call
#pragma GCC visibility pop
void lockPartial(int descriptor);
void removeLeftPartials(const std::string& folder); // does nothing if this folder was checked a moment ago
