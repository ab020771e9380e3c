// Metafiles need no filter: each is a page already.
#pragma once

#include "common/graphic_filters.h"
#include "platform/objects/data_object.h"

constexpr int damagedMetafile = -2; // the code of the error; others are the system's

#pragma GCC visibility push(default)

bool isMetafile(const std::string& path); // by its extension
// Old ones become enhanced ones.
Result<GraphicFile> readMetafile(const std::string& path, const ReadOptions& options = {});

// What is pasted or dropped may hold a metafile in these formats. The first one that is there is read.
constexpr FORMATETC metafileFormats[] = {{.cfFormat = CF_ENHMETAFILE, .tymed = TYMED_ENHMF},
                                         {.cfFormat = CF_METAFILEPICT, .tymed = TYMED_MFPICT}};
bool holdsMetafile(IDataObject& data);
Result<GraphicFile> readMetafile(IDataObject& data);

#pragma GCC visibility pop
