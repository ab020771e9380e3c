// The mapper of a document or a view, with the units and the client area that it maps between. To map points only, use
// its IVnxMapper part; on another thread, a mapper created from it.
#pragma once

#include "drawing/document/document_settings.h"
#include "drawing/painting/mapper.h"

class CMapper {
public:
    void OInit(const CSheetUnit& sheetUnit, const CUserUnit& userUnit, const RECT& area); // borrows both units

    const CSheetUnit& sheetUnit() const { return *sheet; }
    const CUserUnit& userUnit() const { return *unit; }
    const RECT& client() const { return area; }

    // Also updates the registered mappers that CreateViewMapper() has created.
    void SetMapping(double zoom, POINT viewOrigin, POINT documentOrigin);
    void SetRounding(int step, POINT origin);
    POINT InteliRound(POINT point); // rounds to the nearest step

    XVnxMapper* GetVnxMapper() { return &part; } // borrowed
    Holder<XVnxMapper> CreateViewMapper(bool registered, bool readOnly);

private:
    const CSheetUnit* sheet = nullptr;
    const CUserUnit* unit = nullptr;
    RECT area;
    double zoom = 1;
    POINT viewOrigin, documentOrigin;
    int roundingStep = 1;
    POINT roundingOrigin;
    XVnxMapper part;
};
