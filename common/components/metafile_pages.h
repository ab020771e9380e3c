// Metafiles need no filter: each is a page already.
#pragma once

#include "common/graphic_filters.h"

constexpr int damagedMetafile = -2; // the code of the error; others are the system's

#pragma GCC visibility push(default)

bool isMetafile(const std::string& path);                  // by its extension
Result<GraphicFile> readMetafile(const std::string& path); // old ones become enhanced ones

#pragma GCC visibility pop
