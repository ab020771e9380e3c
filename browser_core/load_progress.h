// How far a drawing is that is being loaded.
#pragma once

#include <string>

#pragma GCC visibility push(default)
// In percent, from any thread. -1: nobody is loading this file.
int KpxGetLoadProgress(const std::string& path);
#pragma GCC visibility pop
