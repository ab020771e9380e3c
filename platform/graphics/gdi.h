// Drawing with device contexts: bitmaps, pens, brushes, regions, paths, block copies. Text is in text.h, recorded
// drawings in metafile.h, printers in printing.h.
//
// Fixed rules: lines leave out their last pixel; rectangles and ellipses leave out the right and bottom edge; polygons
// meet without gap or overlap; a shape drawn twice in an inverting mode vanishes without a trace; nothing is smoothed
// but letters. A context may be used by one thread at a time.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "platform/base/types.h"
#include "platform/graphics/pixels.h"

#pragma GCC visibility push(default)

// ---- contexts ---------------------------------------------------------------------------------------------------

// Creates a memory context, with a 1 x 1 bitmap until one is selected; null: compatible with the screen.
HDC CreateCompatibleDC(HDC like);
HDC CreateInformationDC(); // has the properties of the screen, even without a display: 32 bits, 96 or 144 dpi
bool DeleteDC(HDC dc);
int SaveDC(HDC dc);                // returns the number of the saved state, from 1; 0 on failure
bool RestoreDC(HDC dc, int state); // a negative number counts back from the last saved state

enum DeviceCap : int {
    TECHNOLOGY = 2,
    HORZSIZE = 4,
    VERTSIZE = 6,
    HORZRES = 8,
    VERTRES = 10,
    BITSPIXEL = 12,
    PLANES = 14,
    NUMCOLORS = 24,
    LINECAPS = 30,
    RASTERCAPS = 38,
    LOGPIXELSX = 88,
    LOGPIXELSY = 90,
    PHYSICALWIDTH = 110,
    PHYSICALHEIGHT = 111,
    PHYSICALOFFSETX = 112,
    PHYSICALOFFSETY = 113
};
enum DeviceTechnology : int { DT_RASDISPLAY = 1, DT_RASPRINTER = 2, DT_METAFILE = 5 };
constexpr int LC_WIDE = 16;
int GetDeviceCaps(HDC dc, int cap);

enum MapMode : int {
    MM_TEXT = 1,
    MM_LOMETRIC,
    MM_HIMETRIC,
    MM_LOENGLISH,
    MM_HIENGLISH,
    MM_TWIPS,
    MM_ISOTROPIC,
    MM_ANISOTROPIC
};
int SetMapMode(HDC dc, int mode);
int GetMapMode(HDC dc);
bool SetWindowOrgEx(HDC dc, int x, int y, POINT* old = nullptr);
bool SetWindowExtEx(HDC dc, int x, int y, SIZE* old = nullptr);
bool SetViewportOrgEx(HDC dc, int x, int y, POINT* old = nullptr);
bool SetViewportExtEx(HDC dc, int x, int y, SIZE* old = nullptr);
bool GetWindowOrgEx(HDC dc, POINT* origin);
bool GetWindowExtEx(HDC dc, SIZE* extent);
bool GetViewportOrgEx(HDC dc, POINT* origin);
bool GetViewportExtEx(HDC dc, SIZE* extent);
bool LPtoDP(HDC dc, std::span<POINT> points);
bool DPtoLP(HDC dc, std::span<POINT> points);

// ---- objects ----------------------------------------------------------------------------------------------------

// SelectObject() returns the previously selected object, null on failure. A selected object may be deleted: it exists
// until the context selects another one.
HPEN SelectObject(HDC dc, HPEN pen);
HBRUSH SelectObject(HDC dc, HBRUSH brush);
HFONT SelectObject(HDC dc, HFONT font);
HBITMAP SelectObject(HDC dc, HBITMAP bitmap);
HPEN CurrentPen(HDC dc);
HBRUSH CurrentBrush(HDC dc);
HFONT CurrentFont(HDC dc);
HBITMAP CurrentBitmap(HDC dc);
bool DeleteObject(HPEN pen);
bool DeleteObject(HBRUSH brush);
bool DeleteObject(HFONT font);
bool DeleteObject(HBITMAP bitmap);
bool DeleteObject(HRGN region);
bool DeleteObject(HPALETTE palette);

enum PenStyle : int {
    PS_SOLID = 0,
    PS_DASH = 1,
    PS_DOT = 2,
    PS_DASHDOT = 3,
    PS_DASHDOTDOT = 4,
    PS_NULL = 5,
    PS_INSIDEFRAME = 6,
    PS_USERSTYLE = 7,
    PS_ENDCAP_ROUND = 0,
    PS_ENDCAP_SQUARE = 0x100,
    PS_ENDCAP_FLAT = 0x200,
    PS_JOIN_ROUND = 0,
    PS_JOIN_BEVEL = 0x1000,
    PS_JOIN_MITER = 0x2000,
    PS_COSMETIC = 0,
    PS_GEOMETRIC = 0x10000
};
enum HatchStyle : int { HS_HORIZONTAL, HS_VERTICAL, HS_FDIAGONAL, HS_BDIAGONAL, HS_CROSS, HS_DIAGCROSS };

HPEN CreatePen(int style, int width, COLORREF color); // width 0 is always one pixel wide
HPEN ExtCreatePen(int style, int width, COLORREF color, std::span<const DWORD> dashes = {});
HBRUSH CreateSolidBrush(COLORREF color);
HBRUSH CreateHatchBrush(int hatch, COLORREF color);
HBRUSH CreatePatternBrush(HBITMAP pattern);
enum class StockPen { White, Black, Null };
enum class StockBrush { White, LightGray, Gray, DarkGray, Black, Null };
HPEN GetStockPen(StockPen pen);
HBRUSH GetStockBrush(StockBrush brush);
struct LOGPEN {
    int style = 0, width = 0;
    COLORREF color = 0;
};
struct LOGBRUSH {
    int style = 0; // 0 solid, 1 null, 2 hatched, 3 pattern
    COLORREF color = 0;
    int hatch = 0;
    HBITMAP pattern = nullptr;
};
std::optional<LOGPEN> GetPenInfo(HPEN pen);

// ---- modes ------------------------------------------------------------------------------------------------------

enum BinaryRaster : int {
    R2_BLACK = 1,
    R2_NOTMERGEPEN,
    R2_MASKNOTPEN,
    R2_NOTCOPYPEN,
    R2_MASKPENNOT,
    R2_NOT,
    R2_XORPEN,
    R2_NOTMASKPEN,
    R2_MASKPEN,
    R2_NOTXORPEN,
    R2_NOP,
    R2_MERGENOTPEN,
    R2_COPYPEN,
    R2_MERGEPENNOT,
    R2_MERGEPEN,
    R2_WHITE
};
int SetROP2(HDC dc, int mode);
int GetROP2(HDC dc);
enum : int { TRANSPARENT = 1, OPAQUE = 2 };
int SetBkMode(HDC dc, int mode);
COLORREF SetBkColor(HDC dc, COLORREF color);
COLORREF SetTextColor(HDC dc, COLORREF color);
COLORREF GetTextColor(HDC dc);
enum : int { ALTERNATE = 1, WINDING = 2 };
int SetPolyFillMode(HDC dc, int mode);
// HALFTONE makes pictures smaller by averages. All other modes take the nearest pixel, so that omitted rows and
// columns never darken a picture.
enum : int { BLACKONWHITE = 1, WHITEONBLACK = 2, COLORONCOLOR = 3, HALFTONE = 4 };
int SetStretchBltMode(HDC dc, int mode);
bool SetMiterLimit(HDC dc, float limit);
bool SetBrushOrgEx(HDC dc, int x, int y, POINT* old = nullptr);

// ---- shapes -----------------------------------------------------------------------------------------------------

bool MoveToEx(HDC dc, int x, int y, POINT* old = nullptr);
bool GetCurrentPositionEx(HDC dc, POINT* position);
bool LineTo(HDC dc, int x, int y);
bool Polyline(HDC dc, std::span<const POINT> points);
bool PolylineTo(HDC dc, std::span<const POINT> points);
bool PolyPolyline(HDC dc, std::span<const POINT> points, std::span<const DWORD> counts);
bool PolyBezier(HDC dc, std::span<const POINT> points);
bool PolyBezierTo(HDC dc, std::span<const POINT> points);
bool Polygon(HDC dc, std::span<const POINT> points);
bool PolyPolygon(HDC dc, std::span<const POINT> points, std::span<const int> counts);
bool Rectangle(HDC dc, int left, int top, int right, int bottom);
bool RoundRect(HDC dc, int left, int top, int right, int bottom, int width, int height);
bool Ellipse(HDC dc, int left, int top, int right, int bottom);
bool Arc(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2);
bool Pie(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2);
bool Chord(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2);
bool FillRect(HDC dc, const RECT& rect, HBRUSH brush);
bool FillSolidRect(HDC dc, const RECT& rect, COLORREF color);
bool FrameRect(HDC dc, const RECT& rect, HBRUSH brush);
bool InvertRect(HDC dc, const RECT& rect);
bool DrawFocusRect(HDC dc, const RECT& rect);            // dotted and inverted: a second call removes it
COLORREF SetPixel(HDC dc, int x, int y, COLORREF color); // ignores the binary raster mode
COLORREF GetPixel(HDC dc, int x, int y);                 // CLR_INVALID outside of the bitmap or clip
bool ExtFloodFill(HDC dc, int x, int y, COLORREF color, bool surface);

// Colour gradients. The mesh gives the indices of two opposite corners for each rectangle (the colours of its left and
// right or upper and lower side), or of three corners for each triangle.
struct TRIVERTEX {
    LONG x = 0, y = 0;
    WORD Red = 0, Green = 0, Blue = 0, Alpha = 0; // up to 0xFF00
};
enum : UINT { GRADIENT_FILL_RECT_H, GRADIENT_FILL_RECT_V, GRADIENT_FILL_TRIANGLE };
bool GradientFill(HDC dc, std::span<const TRIVERTEX> corners, std::span<const DWORD> mesh, UINT mode);

// ---- paths ------------------------------------------------------------------------------------------------------

bool BeginPath(HDC dc);
bool CloseFigure(HDC dc);
bool EndPath(HDC dc);
bool AbortPath(HDC dc);
bool FillPath(HDC dc); // each of these functions clears the path
bool StrokePath(HDC dc);
bool StrokeAndFillPath(HDC dc);
bool SelectClipPath(HDC dc, int mode);

// ---- regions and clipping ---------------------------------------------------------------------------------------

enum : int { RGN_AND = 1, RGN_OR, RGN_XOR, RGN_DIFF, RGN_COPY };
enum : int { ERRORREGION = 0, NULLREGION, SIMPLEREGION, COMPLEXREGION };
HRGN CreateRectRgn(int left, int top, int right, int bottom);
HRGN CreatePolygonRgn(std::span<const POINT> points, int fillMode);
HRGN CreatePolyPolygonRgn(std::span<const POINT> points, std::span<const int> counts, int fillMode);
int CombineRgn(HRGN target, HRGN first, HRGN second, int mode);
int GetRgnBox(HRGN region, RECT* box);
bool PtInRegion(HRGN region, int x, int y);
bool RectInRegion(HRGN region, const RECT& rect);
bool EqualRgn(HRGN first, HRGN second);
std::vector<RECT> GetRgnRects(HRGN region); // in bands from top to bottom
bool FillRgn(HDC dc, HRGN region, HBRUSH brush);

// Clip regions are in device pixels, independent of the mapping. The context keeps a copy.
int SelectClipRgn(HDC dc, HRGN region); // null: no clip
int GetClipRgn(HDC dc, HRGN region);    // 1 = there is a clip, 0 = none, -1 = failure
int GetClipBox(HDC dc, RECT* box);      // in logical units
int IntersectClipRect(HDC dc, int left, int top, int right, int bottom);
int ExcludeClipRect(HDC dc, int left, int top, int right, int bottom);
int ExtSelectClipRgn(HDC dc, HRGN region, int mode);
int OffsetClipRgn(HDC dc, int x, int y); // in logical units
bool RectVisible(HDC dc, const RECT& rect);

// ---- bitmaps and block copies -----------------------------------------------------------------------------------

constexpr DWORD SRCCOPY = 0x00CC0020, SRCPAINT = 0x00EE0086, SRCAND = 0x008800C6, SRCINVERT = 0x00660046,
                SRCERASE = 0x00440328, NOTSRCCOPY = 0x00330008, NOTSRCERASE = 0x001100A6, MERGECOPY = 0x00C000CA,
                MERGEPAINT = 0x00BB0226, PATCOPY = 0x00F00021, PATPAINT = 0x00FB0A09, PATINVERT = 0x005A0049,
                DSTINVERT = 0x00550009, BLACKNESS = 0x00000042, WHITENESS = 0x00FF0062;

bool BitBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, DWORD rop);
bool StretchBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                int sourceHeight, DWORD rop);
bool PatBlt(HDC dc, int x, int y, int width, int height, DWORD rop);
bool MaskBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, HBITMAP mask,
             int maskX, int maskY, DWORD foregroundRop, DWORD backgroundRop);
// The source must have 32 bits per pixel and premultiplied alpha. An opacity of 255 leaves it unchanged.
bool AlphaBlend(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                int sourceHeight, int opacity);
// Draws a whole picture, given the places of its upper left, upper right and lower left corner. The pixels must have 32
// bits and premultiplied alpha.
bool DrawTurned(HDC dc, const Pixels& pixels, const POINT (&corners)[3]);
bool GdiComment(HDC dc, std::span<const uint8_t> data); // stored in metafiles; no effect elsewhere

struct BITMAPINFOHEADER {
    DWORD biSize = 40;
    LONG biWidth = 0, biHeight = 0; // negative: the top row comes first in memory
    WORD biPlanes = 1, biBitCount = 0;
    DWORD biCompression = 0, biSizeImage = 0;
    LONG biXPelsPerMeter = 0, biYPelsPerMeter = 0;
    DWORD biClrUsed = 0, biClrImportant = 0;
};
static_assert(sizeof(BITMAPINFOHEADER) == 40);
enum : DWORD { BI_RGB = 0, BI_RLE8 = 1, BI_RLE4 = 2, BI_BITFIELDS = 3 };

// A header, followed by its colour table or its three masks, as a packed bitmap begins.
struct BITMAPINFO {
    BITMAPINFOHEADER bmiHeader;
    RGBQUAD bmiColors[1];
};

struct BITMAP {
    int bmWidth = 0, bmHeight = 0, bmBitsPixel = 0;
    size_t bmWidthBytes = 0;
    void* bmBits = nullptr; // address of the first row in memory
    bool topDown = false;
};

// Filled with zeros; *bits receives the address of the pixels.
HBITMAP CreateDIBSection(const BITMAPINFO& info, void** bits);
HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height);
// Rows from top to bottom, padded to 2 bytes.
HBITMAP CreateBitmap(int width, int height, int bitsPerPixel, const void* rows);
HBITMAP CreateDIBitmap(HDC dc, const BITMAPINFO& info, const void* bits, size_t byteCount);
std::optional<BITMAP> GetBitmapInfo(HBITMAP bitmap);
int SetDIBColorTable(HDC dc, int first, std::span<const RGBQUAD> colors);
// Converts rows to the depth given in `info`. If `bits` is null, it only fills in the sizes in `info`. Returns the
// number of rows.
int GetDIBits(HDC dc, HBITMAP bitmap, int firstRow, int rowCount, void* bits, BITMAPINFO* info);
int SetDIBits(HDC dc, HBITMAP bitmap, int firstRow, int rowCount, const void* bits, const BITMAPINFO& info);
// The source rectangle is measured from the bottom row, as rows lie in the file.
int StretchDIBits(HDC dc, int x, int y, int width, int height, int sourceX, int sourceY, int sourceWidth,
                  int sourceHeight, const void* bits, const BITMAPINFO& info, DWORD rop);
int SetDIBitsToDevice(HDC dc, int x, int y, int width, int height, int sourceX, int sourceY, int firstRow, int rowCount,
                      const void* bits, const BITMAPINFO& info);

// ---- palettes ---------------------------------------------------------------------------------------------------
// Screens have true colours, so selecting and realising a palette has no effect on them. A palette only answers
// queries.

struct PALETTEENTRY {
    BYTE peRed = 0, peGreen = 0, peBlue = 0, peFlags = 0;
};
HPALETTE CreatePalette(std::span<const PALETTEENTRY> entries);
// The entry with the smallest squared distance in red, green and blue; if several have it, the first one.
UINT GetNearestPaletteIndex(HPALETTE palette, COLORREF color);
HPALETTE SelectPalette(HDC dc, HPALETTE palette, bool background);
UINT RealizePalette(HDC dc);

#pragma GCC visibility pop
