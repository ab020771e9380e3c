// Where an enhanced metafile's drawing goes. Its records think in their own logical units, with a free transform on top
// and the device that they were made for below; here that all becomes one matrix onto the target.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "platform/geometry/matrix.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/emf_file.h"
#include "platform/graphics/text.h"

struct EmfPen {
    int style = PS_SOLID;
    double width = 0; // logical units; up to 1 for cosmetic ones
    COLORREF color = 0;
    std::vector<DWORD> dashes;
};

struct EmfState {
    // Everything that a metafile saves and restores itself.
    struct Saved {
        Matrix world;
        int mode = MM_TEXT;
        RealPoint windowOrigin, viewportOrigin;
        RealPoint windowExtent{1, 1}, viewportExtent{1, 1};
        EmfPen pen;
        LOGFONT font;
        bool clockwise = false;
    };

    EmfState(const EmfHeader& header, const Matrix& frameToTarget, int unitsPerPixel, HDC dc);
    ~EmfState();

    void setMode(int mode);
    void changed(); // after each change of the transforms
    void usePen();  // selects it in the size that it has now
    void useFont();

    POINT point(RealPoint logical) const; // in the target's units
    RECT box(const RECT& logical) const;
    const Matrix& matrix() const { return toTarget; }
    const Matrix& deviceMatrix() const { return frameToTarget; }
    const int unitsPerPixel; // of the target

    Saved now;
    std::vector<Saved> saved;
    std::map<size_t, EmfPen> pens;
    std::map<size_t, LOGFONT> fonts;
    bool penIsStale = false, fontIsStale = false;

private:
    HDC dc;
    EmfHeader header;
    Matrix frameToTarget, toTarget;
    HPEN pen = nullptr;
    HFONT font = nullptr;
};
