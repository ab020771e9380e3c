// Metafiles need no filter: each is a page already.
#pragma once

#include "common/graphic_filters.h"

constexpr int damagedMetafile = -2; // the code of the error; others are the system's

#pragma GCC visibility push(default)

bool isMetafile(const std::string& path); // by its extension
// Old ones become enhanced ones.
Result<GraphicFile> readMetafile(const std::string& path, const ReadOptions& options = {});

#pragma GCC visibility pop
