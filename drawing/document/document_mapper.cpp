/*
 * Keeps the zoom, origins and rounding of a mapping and passes each change on to the mapper part
 * that does the calculation. The stored values are also the starting values of the mappers created
 * for views.
 */
#include "drawing/document/document_mapper.h"

void CMapper::OInit(const CSheetUnit& sheetUnit, const CUserUnit& userUnit, const RECT& clientArea) {
    sheet = &sheetUnit;
    unit = &userUnit;
    area = clientArea;
}

void CMapper::SetMapping(double newZoom, POINT newViewOrigin, POINT newDocumentOrigin) {
    zoom = newZoom;
    viewOrigin = newViewOrigin;
    documentOrigin = newDocumentOrigin;
    part.SetMapping(zoom, viewOrigin, documentOrigin, roundingStep);
}

void CMapper::SetRounding(int step, POINT origin) {
    roundingStep = step;
    roundingOrigin = origin;
    part.SetMapping(zoom, viewOrigin, documentOrigin, roundingStep);
    part.SetRoundingOrigin(origin);
}

POINT CMapper::InteliRound(POINT point) {
    POINT rounded = point;
    part.RoundPoint(&point, &rounded, nullptr, true, true);
    return rounded;
}

Holder<XVnxMapper> CMapper::CreateViewMapper(bool registered, bool readOnly) {
    auto mapper = Holder<XVnxMapper>::take(
        new XVnxMapper(zoom, viewOrigin, documentOrigin, roundingStep, roundingOrigin, readOnly));
    // Only a registered mapper follows later changes; another one keeps the values it was created
    // with.
    if (registered) part.RegisterChild(mapper.get());
    return mapper;
}
