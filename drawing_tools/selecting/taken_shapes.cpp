/*
 * Holds the records that a selection has handed out, together with that selection, because they
 * must be freed by the same one. take() replaces earlier records, and drop() returns to the empty
 * state, in which draw() does nothing.
 */
#include "drawing_tools/selecting/taken_shapes.h"

#include "common/drawing/mapper.h"
#include "drawing/document/object_records.h"
#include "drawing/painting/outline_output.h"

bool TakenShapes::take(IVnxSelection& from, int fromPage) {
    drop();
    const HRESULT result = from.GetRecords(&records, &count, recordCurve, IVnxDrawObject::withoutStyles);
    if (result != S_OK || count == 0) return false;
    // The owner is set only on success, so drop() frees nothing after a failed attempt.
    owner = &from;
    page = fromPage;
    return true;
}

HRESULT TakenShapes::subtractFrom(IVnxSelection& selection, bool keepsSources) const {
    return selection.ShapeOperation(IVnxSelection::subtract, keepsSources, records, count);
}

void TakenShapes::drop() {
    if (owner) owner->FreeRecords(records, count);
    owner.reset();
    records = nullptr;
    count = 0;
    page = -1;
}

void TakenShapes::draw(HDC dc, IVnxMapper& mapper) const {
    for (uint32_t i = 0; i < count; ++i) {
        const mpplMegaPack* pack = records[i] ? outlineIn(*records[i]) : nullptr;
        tagMEGAPPLINE* mapped = nullptr;
        // Records without an outline are skipped, and the others are still drawn.
        if (!pack || FAILED(mapper.TransformMegaline(PackedOutline(pack).get(), &mapped))) continue;
        MegaPPLineToHDC(dc, mapped);
        mapper.FreeMegaline(mapped);
    }
}
