// Detects files with more data than the images of this library can hold.
#pragma once

#include <string>

// Whether decoding and saving the file would lose data: deeper colours, inks, a raw image behind its preview, further
// channels, an animation, the position of a map, the scale of a microscope. For formats that can be saved.
bool holdsMoreThanImages(const std::string& path, int format);
// The format by the content. If it were chosen by the name, misnamed files would be handled incorrectly: photographs
// would be decoded, and other pictures lose their alpha.
int heldFormat(const char* path);

#pragma GCC visibility push(default)

extern "C" int KblHoldsMoreThanImages(const char* path); // also returns 0 if the file doesn't exist

#pragma GCC visibility pop
