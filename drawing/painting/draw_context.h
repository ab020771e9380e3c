// The context in which drawing objects paint: a device, a mapper from document units to its pixels, and a colour
// transform.
#pragma once

#include <span>
#include <string_view>

#include "drawing/geometry/outline.h"
#include "platform/geometry/matrix.h"
#include "platform/objects/unknown.h"

struct DrawDevice;
struct LOGFONT;
struct PixelMemory;
struct StoredPhotograph; // defined in printed_picture.h
struct tagFillStylePack;
struct tagPenStylePack;
class IVnxColorTransform;
class IVnxMapper;

// A part of a picture that is mapped to a parallelogram.
struct LaidPicture {
    const StoredPhotograph* photograph = nullptr; // replaces the next two for devices that accept image files
    const PixelMemory* colors = nullptr;          // 24 bits per pixel
    const PixelMemory* opacity = nullptr;         // 8 bits per pixel, same size; null: opaque
    tagFRECT part;                                // in pixels of the picture
    POINT corners[4]; // targets of the part's corners: upper left, upper right, lower right, lower left
};

// A line of text. All lengths are in document units.
struct LetterLine {
    std::string_view text;         // UTF-8
    const LOGFONT* font = nullptr; // only name and style are used
    std::span<const int> advances; // one for each character
    double em = 0;
    POINT start;       // the beginning of the baseline
    POINT along, down; // one em from `start` along the line and down; they define rotation and scaling
};

#pragma GCC visibility push(default)

// To be used by one thread at a time. The context owns the objects that it returns, except for the mapper.
class IVnxDrawContext : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE470, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT GetMapper(IVnxMapper** mapper) = 0;
    virtual HRESULT GetDC(HDC* dc) = 0;
    virtual HRESULT GetColorTransform(IVnxColorTransform** colors) = 0; // callers may change it, but must restore it
    virtual HRESULT GetDeviceType(DrawDevice* device) = 0;
    // The outline is in document units and moved by `offset`. Fill, pen and offset may be null.
    virtual HRESULT DrawOutline(const tagMEGAPPLINE* outline, const tagFillStylePack* fill, const tagPenStylePack* pen,
                                const POINT* offset) = 0;
    // S_OK: the device shows these letters, or they are far outside of the visible area. S_FALSE: the caller must draw
    // their outlines instead.
    virtual HRESULT DrawLetters(const LetterLine* line, const tagFillStylePack* fill, const POINT* offset) = 0;
    // S_FALSE: pixels are required, not a photograph's file. A photograph without its file isn't drawn: it only asks.
    virtual HRESULT DrawPicture(const LaidPicture* picture, const POINT* offset) = 0;
    // Everything that is drawn between these calls becomes transparent: the brighter the fill, the more. The area is in
    // document units; picture fills are stretched over all of it. On devices that can't be read the result is opaque.
    virtual HRESULT BeginTransparency(const RECT* area, const tagFillStylePack* fill) = 0;
    virtual HRESULT EndTransparency() = 0;
};

// Creates a mapper from document units to pixels. The matrix may rotate and stretch, but must have an inverse. Widths
// of pens are scaled by its mean factor.
extern "C" HRESULT KmfCreateMapper(IVnxMapper** out, const tagTRANSFORMMATRIX2D* matrix);

// The clip (in device pixels) and the device may be null. The caller keeps the ownership of the device context and its
// selected objects.
extern "C" HRESULT KmfCreateDrawContext(IVnxDrawContext** out, HDC dc, IVnxMapper* mapper, const RECT* clip,
                                        const DrawDevice* device);

#pragma GCC visibility pop
