// The progress of drawings that are being loaded.
#pragma once

#include <string>

#pragma GCC visibility push(default)
// In percent; -1 if the file isn't being loaded. Can be called on any thread.
int KpxGetLoadProgress(const std::string& path);
#pragma GCC visibility pop
