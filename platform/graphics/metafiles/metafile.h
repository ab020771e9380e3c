// Metafiles: recorded drawings. Their stored form is kept byte for byte, so loading and saving changes nothing.
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

HMETAFILE SetMetaFileBitsEx(std::span<const uint8_t> bits); // null if the records are invalid
std::vector<uint8_t> GetMetaFileBitsEx(HMETAFILE metafile);
HMETAFILE CopyMetaFile(HMETAFILE metafile);
bool DeleteMetaFile(HMETAFILE metafile);
HDC CreateMetaFile(); // draw on the context, then close the metafile
HMETAFILE CloseMetaFile(HDC dc);
// The caller sets the mapping mode and the viewport; the records set the window.
bool PlayMetaFile(HDC dc, HMETAFILE metafile);

struct MetaRecord {
    uint32_t function = 0;
    std::span<const uint8_t> parameters;
};
using MetaHandles = struct MetaHandleTable; // the objects that the records have created so far
bool EnumMetaFile(HDC dc, HMETAFILE metafile, const std::function<bool(HDC, MetaHandles&, const MetaRecord&)>& each);
bool PlayMetaFileRecord(HDC dc, MetaHandles& handles, const MetaRecord& record);

HENHMETAFILE SetEnhMetaFileBits(std::span<const uint8_t> bits);
// Takes the bytes without copying them, since pages with photographs are large.
HENHMETAFILE SetEnhMetaFileBits(std::vector<uint8_t>&& bits);
std::vector<uint8_t> GetEnhMetaFileBits(HENHMETAFILE metafile);
// Deletes the metafile and returns its bytes; copies them only if it is being played.
std::vector<uint8_t> TakeEnhMetaFileBits(HENHMETAFILE metafile);
HENHMETAFILE CopyEnhMetaFile(HENHMETAFILE metafile);
bool DeleteEnhMetaFile(HENHMETAFILE metafile);
HDC CreateEnhMetaFile(HDC reference, const RECT* frame); // the frame is in 0.01 mm
HENHMETAFILE CloseEnhMetaFile(HDC dc);
bool PlayEnhMetaFile(HDC dc, HENHMETAFILE metafile, const RECT& rect);
bool EnumEnhMetaFile(HDC dc, HENHMETAFILE metafile, const RECT& rect,
                     const std::function<bool(HDC, MetaHandles&, const MetaRecord&)>& each);
bool GetEnhMetaFileFrame(HENHMETAFILE metafile, RECT* frame, RECT* bounds);

// The form in which metafiles are passed on the clipboard and stored in compound files.
struct METAFILEPICT {
    LONG mm = 8, xExt = 0, yExt = 0;
    HMETAFILE hMF = nullptr;
};

#pragma GCC visibility pop
