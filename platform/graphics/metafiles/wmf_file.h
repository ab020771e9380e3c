// The file format of old metafiles: an optional placement header, the file header, and records up to an empty one.
// Sizes are counted in words of 2 bytes.
#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "platform/graphics/metafiles/metafile.h"

enum class Wmf : uint16_t {
    End = 0x0000,
    SaveDC = 0x001E,
    RealizePalette = 0x0035,
    SetPaletteEntries = 0x0037,
    CreatePalette = 0x00F7,
    SetBkMode = 0x0102,
    SetMapMode = 0x0103,
    SetROP2 = 0x0104,
    SetPolyFillMode = 0x0106,
    SetStretchBltMode = 0x0107,
    SetTextCharacterExtra = 0x0108,
    RestoreDC = 0x0127,
    InvertRegion = 0x012A,
    PaintRegion = 0x012B,
    SelectClipRegion = 0x012C,
    SelectObject = 0x012D,
    SetTextAlign = 0x012E,
    DibCreatePatternBrush = 0x0142,
    DeleteObject = 0x01F0,
    CreatePatternBrush = 0x01F9,
    SetBkColor = 0x0201,
    SetTextColor = 0x0209,
    SetTextJustification = 0x020A,
    SetWindowOrg = 0x020B,
    SetWindowExt = 0x020C,
    SetViewportOrg = 0x020D,
    SetViewportExt = 0x020E,
    OffsetWindowOrg = 0x020F,
    OffsetViewportOrg = 0x0211,
    LineTo = 0x0213,
    MoveTo = 0x0214,
    OffsetClipRgn = 0x0220,
    FillRegion = 0x0228,
    SelectPalette = 0x0234,
    CreatePenIndirect = 0x02FA,
    CreateFontIndirect = 0x02FB,
    CreateBrushIndirect = 0x02FC,
    Polygon = 0x0324,
    Polyline = 0x0325,
    ScaleWindowExt = 0x0410,
    ScaleViewportExt = 0x0412,
    ExcludeClipRect = 0x0415,
    IntersectClipRect = 0x0416,
    Ellipse = 0x0418,
    FloodFill = 0x0419,
    Rectangle = 0x041B,
    SetPixel = 0x041F,
    FrameRegion = 0x0429,
    TextOut = 0x0521,
    PolyPolygon = 0x0538,
    ExtFloodFill = 0x0548,
    RoundRect = 0x061C,
    PatBlt = 0x061D,
    Escape = 0x0626,
    CreateRegion = 0x06FF,
    Arc = 0x0817,
    Pie = 0x081A,
    Chord = 0x0830,
    BitBlt = 0x0922,
    DibBitBlt = 0x0940,
    ExtTextOut = 0x0A32,
    StretchBlt = 0x0B23,
    DibStretchBlt = 0x0B41,
    SetDibToDevice = 0x0D33,
    StretchDib = 0x0F43
};

constexpr uint32_t wmfPlacementKey = 0x9AC6CDD7;
constexpr size_t wmfPlacementBytes = 22, wmfHeaderBytes = 18, wmfRecordHead = 6;

struct WmfFile {
    std::span<const uint8_t> records; // without the headers
    size_t objectCount = 0;
    std::optional<RECT> placement; // from the placement header, in logical units
    double unitsPerInch = 0;       // from the placement header
    SIZE window;                   // set by the first record that does so; 0 x 0: none
};

// A damaged record ends the picture, and the records before it are used. Empty if there is no valid record.
std::optional<WmfFile> openWmf(std::span<const uint8_t> bits);

// Removes the next record from the front of `records` and returns it; empty at the end.
std::optional<MetaRecord> nextWmfRecord(std::span<const uint8_t>& records);
