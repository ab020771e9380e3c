// The classes for points, rectangles and fonts in scripts, and sizes of rotated pictures.
#pragma once

#include "photo_browser/publishing/script/script_engine.h"
#include "platform/graphics/text.h"

class CScriptPoint final : public ScriptObject {
public:
    const char* scriptClass() const override { return "CPoint"; }
    int CopyFrom(const CScriptPoint& other);
    void Rotate(int centreX, int centreY, double degrees);

    int32_t x = 0, y = 0;
};

class CScriptRect final : public ScriptObject {
public:
    CScriptRect() = default;
    explicit CScriptRect(const RECT& rect) { *this = rect; }
    CScriptRect& operator=(const RECT& rect);
    operator RECT() const { return {left, top, right, bottom}; }
    const char* scriptClass() const override { return "CRect"; }

    int Width() const;
    int Height() const;
    void Move(int dx, int dy);
    void Copy(const CScriptRect& other);
    void Clear();
    void CropRect(int leftBound, int topBound, int rightBound, int bottomBound);
    void NormalizeRect();

    int32_t left = 0, top = 0, right = 0, bottom = 0;
};

class CScriptFont final : public ScriptObject {
public:
    enum Style { bold = 1, italic = 2, underline = 4, strikeOut = 8 };
    const char* scriptClass() const override { return "CFont"; }
    size_t textBytes() const override { return bytesOf(face); }
    void CopyFrom(const CScriptFont& other);
    LOGFONT description() const;

    std::string face;
    int32_t height = 0, style = 0, color = 0; // height: as in LOGFONT
};

ScriptClass pointClass();
ScriptClass rectClass();
ScriptClass fontClass();

RECT ClampRect(const RECT& rect, const RECT& bounds);
// Returns the bounds of a picture that is rotated about its corner at 0, 0.
RECT GetRotatedBounds(double degrees, int width, int height);
// Returns the size of a picture whose rotated bounds are about this large.
RECT GetSizeBeforeRotate(double degrees, int width, int height);
// Returns the corners of a rotated picture whose bounds begin at x, y, in the format of an HTML image map.
std::string GetRotatedImageMap(const RECT& rect, double degrees, int x, int y);
