// Where drawing objects paint: a device, the mapper that leads there, and what happens to colours on the way.
#pragma once

#include <span>
#include <string_view>

#include "drawing/geometry/outline.h"
#include "platform/geometry/matrix.h"
#include "platform/objects/unknown.h"

struct DrawDevice;
struct LOGFONT;
struct PixelMemory;
struct StoredPhotograph; // printed_picture.h
struct tagFillStylePack;
struct tagPenStylePack;
class IVnxColorTransform;
class IVnxMapper;

// A part of a picture, laid over a parallelogram.
struct LaidPicture {
    const StoredPhotograph* photograph = nullptr; // in place of the next two, where a device takes files
    const PixelMemory* colors = nullptr;          // 24 bits
    const PixelMemory* opacity = nullptr;         // 8 bits, of the same size; null: opaque
    tagFRECT part;                                // in its pixels
    POINT corners[4]; // where the part's upper left, upper right, lower right, lower left come to
};

// A line of text, all in document units.
struct LetterLine {
    std::string_view text;         // UTF-8
    const LOGFONT* font = nullptr; // its name and kind
    std::span<const int> advances; // one for each character
    double em = 0;
    POINT start;       // on the baseline
    POINT along, down; // an em further in each direction: letters may be turned and stretched
};

#pragma GCC visibility push(default)

// For one thread at a time. What it hands out belongs to it, but for the mapper.
class IVnxDrawContext : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE470, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT GetMapper(IVnxMapper** mapper) = 0;
    virtual HRESULT GetDC(HDC* dc) = 0;
    virtual HRESULT GetColorTransform(IVnxColorTransform** colors) = 0; // may be changed, and is to be put back
    virtual HRESULT GetDeviceType(DrawDevice* device) = 0;
    // In document units, moved by the offset. Fill, pen and offset may be null.
    virtual HRESULT DrawOutline(const tagMEGAPPLINE* outline, const tagFillStylePack* fill, const tagPenStylePack* pen,
                                const POINT* offset) = 0;
    // S_FALSE: the device shows no letters, or none like these. Draw their outlines then.
    virtual HRESULT DrawLetters(const LetterLine* line, const tagFillStylePack* fill, const POINT* offset) = 0;
    virtual HRESULT DrawPicture(const LaidPicture* picture, const POINT* offset) = 0; // S_FALSE: it wants pixels
    // What is drawn in between lets shine through what lies under it: the darker the fill, the more is seen of it
    // itself. The area is in document units; a picture covers all of it. Devices that can't be read back show it
    // opaque.
    virtual HRESULT BeginTransparency(const RECT* area, const tagFillStylePack* fill) = 0;
    virtual HRESULT EndTransparency() = 0;
};

// A mapper from document units to pixels that turns and stretches as the matrix does, which must have an inverse.
// Lengths of pens grow by its mean factor.
extern "C" HRESULT KmfCreateMapper(IVnxMapper** out, const tagTRANSFORMMATRIX2D* matrix);

// Clip (device pixels) and device may be null. The device context and what it has selected stay the caller's.
extern "C" HRESULT KmfCreateDrawContext(IVnxDrawContext** out, HDC dc, IVnxMapper* mapper, const RECT* clip,
                                        const DrawDevice* device);

#pragma GCC visibility pop
