// The transforms of an enhanced metafile that is being played. Its records use logical units, a world transform and the
// units of the device that it was made for; this class combines all of them into one matrix to the target.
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
    double width = 0; // in logical units; up to 1 for cosmetic pens
    COLORREF color = 0;
    std::vector<DWORD> dashes;
};

struct EmfState {
    // The state that a metafile can save and restore.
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
    void changed(); // to be called after each change of the transforms
    void usePen();  // selects the pen, in the size of the current transform
    void useFont();

    POINT point(RealPoint logical) const; // converts to the target's units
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
