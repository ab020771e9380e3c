// The file format of enhanced metafiles: records whose sizes are multiples of 4 bytes, beginning with the header.
#pragma once

#include <optional>
#include <span>

#include "platform/graphics/metafiles/metafile.h"

enum class Emf : uint32_t {
    Header = 1,
    PolyBezier,
    Polygon,
    Polyline,
    PolyBezierTo,
    PolylineTo,
    PolyPolyline,
    PolyPolygon,
    SetWindowExt,
    SetWindowOrg,
    SetViewportExt,
    SetViewportOrg,
    SetBrushOrg,
    End,
    SetPixel,
    SetMapperFlags,
    SetMapMode,
    SetBkMode,
    SetPolyFillMode,
    SetROP2,
    SetStretchBltMode,
    SetTextAlign,
    SetColorAdjustment,
    SetTextColor,
    SetBkColor,
    OffsetClipRgn,
    MoveTo,
    SetMetaRgn,
    ExcludeClipRect,
    IntersectClipRect,
    ScaleViewportExt,
    ScaleWindowExt,
    SaveDC,
    RestoreDC,
    SetWorldTransform,
    ModifyWorldTransform,
    SelectObject,
    CreatePen,
    CreateBrushIndirect,
    DeleteObject,
    AngleArc,
    Ellipse,
    Rectangle,
    RoundRect,
    Arc,
    Chord,
    Pie,
    SelectPalette,
    CreatePalette,
    SetPaletteEntries,
    ResizePalette,
    RealizePalette,
    ExtFloodFill,
    LineTo,
    ArcTo,
    PolyDraw,
    SetArcDirection,
    SetMiterLimit,
    BeginPath,
    EndPath,
    CloseFigure,
    FillPath,
    StrokeAndFillPath,
    StrokePath,
    FlattenPath,
    WidenPath,
    SelectClipPath,
    AbortPath,
    Comment = 70,
    FillRgn,
    FrameRgn,
    InvertRgn,
    PaintRgn,
    ExtSelectClipRgn,
    BitBlt,
    StretchBlt,
    MaskBlt,
    PlgBlt,
    SetDIBitsToDevice,
    StretchDIBits,
    ExtCreateFontIndirect,
    ExtTextOutA,
    ExtTextOutW,
    PolyBezier16,
    Polygon16,
    Polyline16,
    PolyBezierTo16,
    PolylineTo16,
    PolyPolyline16,
    PolyPolygon16,
    PolyDraw16,
    CreateMonoBrush,
    CreateDibPatternBrush,
    ExtCreatePen,
    PolyTextOutA,
    PolyTextOutW,
    SmallTextOut = 108,
    AlphaBlend = 114,
    TransparentBlt = 116,
    GradientFill = 118
};

constexpr uint32_t emfSignature = 0x464D4520;
constexpr size_t emfRecordHead = 8, emfHeaderBytes = 108;

struct EmfHeader {
    RECT bounds; // in device pixels, right and bottom included
    RECT frame;  // in 0.01 mm
    size_t handleCount = 0;
    SIZE device, micrometers; // size of the reference device, in pixels and in micrometres

    double pixelsPerUnitX() const { return device.cx * 10.0 / micrometers.cx; } // the frame's unit is 0.01 mm
    double pixelsPerUnitY() const { return device.cy * 10.0 / micrometers.cy; }
};
std::optional<EmfHeader> readEmfHeader(std::span<const uint8_t> bits);

// Removes the next record from the front of `bits` and returns it; empty at the end and if the bytes are damaged.
std::optional<MetaRecord> nextEmfRecord(std::span<const uint8_t>& bits);
