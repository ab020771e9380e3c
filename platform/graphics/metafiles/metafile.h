// Recorded drawings. The bits that a metafile was made from come back byte for byte: they are the stored form.
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

HMETAFILE SetMetaFileBitsEx(std::span<const uint8_t> bits); // null when the records don't hold together
std::vector<uint8_t> GetMetaFileBitsEx(HMETAFILE metafile);
HMETAFILE CopyMetaFile(HMETAFILE metafile);
bool DeleteMetaFile(HMETAFILE metafile);
HDC CreateMetaFile(); // draw into it, then close
HMETAFILE CloseMetaFile(HDC dc);
// The caller sets mapping mode and viewport, the records set the window.
bool PlayMetaFile(HDC dc, HMETAFILE metafile);

struct MetaRecord {
    uint32_t function = 0;
    std::span<const uint8_t> parameters;
};
using MetaHandles = struct MetaHandleTable; // the objects that the records have made so far
bool EnumMetaFile(HDC dc, HMETAFILE metafile, const std::function<bool(HDC, MetaHandles&, const MetaRecord&)>& each);
bool PlayMetaFileRecord(HDC dc, MetaHandles& handles, const MetaRecord& record);

HENHMETAFILE SetEnhMetaFileBits(std::span<const uint8_t> bits);
HENHMETAFILE SetEnhMetaFileBits(std::vector<uint8_t>&& bits); // without a copy: pages with photographs are large
std::vector<uint8_t> GetEnhMetaFileBits(HENHMETAFILE metafile);
std::vector<uint8_t> TakeEnhMetaFileBits(HENHMETAFILE metafile); // deletes it; without a copy when nobody plays it
HENHMETAFILE CopyEnhMetaFile(HENHMETAFILE metafile);
bool DeleteEnhMetaFile(HENHMETAFILE metafile);
HDC CreateEnhMetaFile(HDC reference, const RECT* frame); // the frame is in 0.01 mm
HENHMETAFILE CloseEnhMetaFile(HDC dc);
bool PlayEnhMetaFile(HDC dc, HENHMETAFILE metafile, const RECT& rect);
bool EnumEnhMetaFile(HDC dc, HENHMETAFILE metafile, const RECT& rect,
                     const std::function<bool(HDC, MetaHandles&, const MetaRecord&)>& each);
bool GetEnhMetaFileFrame(HENHMETAFILE metafile, RECT* frame, RECT* bounds);

// How a metafile travels on the clipboard and in compound files.
struct METAFILEPICT {
    LONG mm = 8, xExt = 0, yExt = 0;
    HMETAFILE hMF = nullptr;
};

#pragma GCC visibility pop
