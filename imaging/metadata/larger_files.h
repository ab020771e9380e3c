// Files that hold more than this library's images do.
#pragma once

#include <string>

// Decoded and written again, the file would lose it: deeper colours, inks, a raw photograph behind its preview,
// further channels, an animation. For formats that can be written.
bool holdsMoreThanImages(const std::string& path, int format);
// What a file holds decides: by its name alone, a photograph would be decoded and others lose their alpha.
int heldFormat(const char* path);

#pragma GCC visibility push(default)

extern "C" int KblHoldsMoreThanImages(const char* path); // also 0 for a file that isn't there

#pragma GCC visibility pop
