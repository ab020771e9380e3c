// Metafiles need no filter: each is a page already.
#pragma once

#include "common/graphic_filters.h"

Result<GraphicPage> readEnhancedMetafile(const std::string& path);
Result<GraphicPage> readOldMetafile(const std::string& path); // becomes an enhanced one
