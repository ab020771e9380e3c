// Fonts and text. Metrics scale without steps, and measuring gives exactly what is drawn.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"
#include "platform/geometry/outline.h"

#pragma GCC visibility push(default)

struct LOGFONT {
    LONG lfHeight = 0; // positive: height of the cell; negative: size of the em; 0: the interface font's size
    LONG lfWidth = 0, lfEscapement = 0, lfOrientation = 0; // angles in tenths of a degree, counter-clockwise
    LONG lfWeight = 400;
    bool lfItalic = false, lfUnderline = false, lfStrikeOut = false;
    BYTE lfCharSet = 1; // 1 = any
    BYTE lfPitchAndFamily = 0;
    std::string lfFaceName; // "Arial" and "Times New Roman" are replaced by fonts with the same widths
    bool operator==(const LOGFONT&) const = default;
};

struct TEXTMETRIC {
    LONG tmHeight = 0, tmAscent = 0, tmDescent = 0, tmInternalLeading = 0, tmExternalLeading = 0;
    LONG tmAveCharWidth = 0, tmMaxCharWidth = 0, tmWeight = 0, tmOverhang = 0;
    bool tmItalic = false, tmUnderlined = false, tmStruckOut = false;
    uint32_t tmFirstChar = 0, tmLastChar = 0, tmDefaultChar = 0, tmBreakChar = 32;
    BYTE tmPitchAndFamily = 0, tmCharSet = 0;
};

struct ABC {
    int abcA = 0;
    UINT abcB = 0;
    int abcC = 0;
};

struct KERNINGPAIR {
    uint32_t wFirst = 0, wSecond = 0;
    int iKernAmount = 0;
};

// The permission to embed the font in files, as stored in the font.
enum class FontEmbedding { Forbidden, Allowed, PreviewAndPrint };
FontEmbedding GetFontEmbedding(const LOGFONT& font);

HFONT CreateFontIndirect(const LOGFONT& font);
bool GetFontInfo(HFONT font, LOGFONT* out);
HFONT GetInterfaceFont();       // Inter with 12 px at 96 dpi; all stock fonts are this one
HFONT GetStrongInterfaceFont(); // the same in semi-bold, for headings

bool GetTextMetrics(HDC dc, TEXTMETRIC* metrics);
bool GetTextExtentPoint(HDC dc, std::string_view text, SIZE* size);
// Returns the widths of the text up to each character border, and the number of bytes that fit into maxWidth.
bool GetTextExtentExPoint(HDC dc, std::string_view text, int maxWidth, size_t* fits, std::vector<int>* widths,
                          SIZE* size);
bool GetCharABCWidths(HDC dc, uint32_t first, uint32_t last, ABC* widths);
std::vector<KERNINGPAIR> GetKerningPairs(HDC dc);
int SetTextCharacterExtra(HDC dc, int extra); // added behind each character

enum TextAlign : UINT {
    TA_LEFT = 0,
    TA_UPDATECP = 1,
    TA_RIGHT = 2,
    TA_CENTER = 6,
    TA_TOP = 0,
    TA_BOTTOM = 8,
    TA_BASELINE = 24
};
UINT SetTextAlign(HDC dc, UINT align);
enum : UINT { ETO_OPAQUE = 2, ETO_CLIPPED = 4 };
bool TextOut(HDC dc, int x, int y, std::string_view text);
bool ExtTextOut(HDC dc, int x, int y, UINT options, const RECT* rect, std::string_view text,
                const int* advances = nullptr);

enum DrawTextFormat : UINT {
    DT_TOP = 0,
    DT_LEFT = 0,
    DT_CENTER = 1,
    DT_RIGHT = 2,
    DT_VCENTER = 4,
    DT_BOTTOM = 8,
    DT_WORDBREAK = 0x10,
    DT_SINGLELINE = 0x20,
    DT_EXPANDTABS = 0x40,
    DT_NOCLIP = 0x100,
    DT_CALCRECT = 0x400,
    DT_NOPREFIX = 0x800,
    DT_HIDEPREFIX = 0x100000,
    DT_PATH_ELLIPSIS = 0x4000,
    DT_END_ELLIPSIS = 0x8000,
    DT_WORD_ELLIPSIS = 0x40000
};
int DrawText(HDC dc, std::string_view text, RECT* rect, UINT format); // returns the height of the text

struct GLYPHMETRICS {
    UINT gmBlackBoxX = 0, gmBlackBoxY = 0;
    POINT gmptGlyphOrigin; // the upper left corner relative to the baseline, with y upwards
    int gmCellIncX = 0, gmCellIncY = 0;
};
// Coverage from 0 to 64, rows from the top, padded to 4 bytes; empty for a space.
bool GetGlyphCoverage(HDC dc, uint32_t character, GLYPHMETRICS* metrics, std::vector<uint8_t>* coverage);
// Closed contours in device units with y up.
bool GetGlyphOutline(HDC dc, uint32_t character, GLYPHMETRICS* metrics, Outline* outline);

// The outline of each letter of a line that begins at (0, 0), from left to right; spaces have none. Only for upright
// fonts; `advances` are those of ExtTextOut().
std::vector<Outline> GetTextOutlines(HDC dc, std::string_view text, const int* advances = nullptr);

// Checks only the selected font, not those that replace missing characters.
bool FontHasCharacters(HDC dc, std::string_view text);

struct FontFamily {
    LOGFONT font;
    TEXTMETRIC metrics;
    bool trueType = false;
};
// Each scalable family once, always in the same order. The callback returns false to stop.
void EnumFontFamilies(HDC dc, std::string_view face, const std::function<bool(const FontFamily&)>& callback);

// True for letters that join, change their order, carry marks or run from right to left.
bool isComplex(char32_t character);
inline bool needsShaping(char32_t character) { return character >= 0x300 && isComplex(character); }

#pragma GCC visibility pop
