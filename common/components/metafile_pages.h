// Reads metafiles as pages. This needs no filter, because a page is a metafile.
#pragma once

#include "common/graphic_filters.h"
#include "platform/objects/data_object.h"

constexpr int damagedMetafile = -2; // an error code; all others come from the system

#pragma GCC visibility push(default)

bool isMetafile(const std::string& path); // checks the extension
// Old metafiles (WMF) are converted to enhanced ones.
Result<GraphicFile> readMetafile(const std::string& path, const ReadOptions& options = {});

// What is pasted or dropped may hold a metafile in these formats. The first one that is there is read.
constexpr FORMATETC metafileFormats[] = {{.cfFormat = CF_ENHMETAFILE, .tymed = TYMED_ENHMF},
                                         {.cfFormat = CF_METAFILEPICT, .tymed = TYMED_MFPICT}};
bool holdsMetafile(IDataObject& data);
Result<GraphicFile> readMetafile(IDataObject& data);

#pragma GCC visibility pop
