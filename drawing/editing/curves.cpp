/*
 * Turns objects and records into outlines with styles, and such shapes back into curve objects. An
 * object is first asked for its curve record, the outline is copied out of that record, and the
 * styles are read from the object itself. createCurve() goes the other way and inserts a new
 * object into the document. Reversing changes a record and writes it back to the same object.
 */
#include "drawing/editing/curves.h"

#include "common/drawing/document.h"
#include "drawing/document/object_record.h"
#include "drawing/document/object_records.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/measure.h"
#include "drawing/geometry/packed_outline.h"
#include "drawing/geometry/path.h"
#include "drawing/services/class_table.h"

// Stands for fill, pen, shadow and transparency, in this order.
constexpr std::array<int32_t, 4> noStyles = {-1, -1, -1, -1};

std::optional<StyledShape> curveOf(const tagVNXTRANSPORTHEADER& record) {
    if ((record.type & recordCodeMask) != recordCurve) return {};
    // The cast serves a function that takes a changeable record; the outline is merely copied from
    // it here.
    const mpplMegaPack* pack = outlineIn(const_cast<tagVNXTRANSPORTHEADER&>(record));
    if (!pack) return {};
    // The pack lies inside the record. The shape needs its own copy, because the record may be
    // gone before the shape is used.
    OutlineHolder outline(CopyMegaPPLine(PackedOutline(pack).get()));
    if (!outline || outline->count == 0) return {};
    return StyledShape{std::move(outline), noStyles};
}

std::optional<StyledShape> curveOf(const CCustomObject& object) {
    IVnxDrawObject* drawn = object.implementation();
    constexpr uint32_t flags = IVnxDrawObject::withoutStyles;
    std::optional<RecordBlock> record;
    // Asks the object first, so those that can't be combined are turned away before a record is
    // made.
    if (!drawn || drawn->CanDo(IVnxDrawObject::toBeCombined) != S_OK) return {};
    if (FAILED(readObject(*drawn, recordCurve, flags, record))) return {};
    auto curve = curveOf(*record->header());
    // The roles are consecutive numbers, so the difference from the first is the index. The loop
    // doesn't run if the record had no usable outline.
    for (uint32_t role = fillRole; curve && role <= transparencyRole; ++role)
        curve->styles[role - fillRole] = drawn->GetStyle(role);
    return curve;
}

HRESULT createCurve(IVnxDocument& document, const StyledShape& shape, const tagOBJECTDATA& where, int place,
                    tagOBJECTDATA* out) {
    const auto [fill, pen, shadow, transparency] = shape.styles;
    auto record = makeCurveRecord(*shape.outline, ShapeStyles{fill, pen, shadow, transparency}.references());
    if (!record) return E_INVALIDARG;
    const auto curve = createObject<IVnxDrawObject>(CLSID_VnxCurve);
    if (!curve) return E_OUTOFMEMORY;
    HRESULT result = curve->Init(&document);
    // The curve is tied to the document before it gets its data, and it is inserted last. A
    // failure before that leaves the document as it was.
    if (SUCCEEDED(result)) result = curve->WriteData(record->header());
    return FAILED(result) ? result : document.InsertCustomObjectAt(curve.get(), &where, place, out);
}

StyledShape lineBetween(POINT from, POINT to) {
    Path path;
    // The type of a node tells what follows it: a line to the next point, or the end.
    path.add(from, nodeLine);
    path.add(to, nodeEnd);
    return {toOutline(path), noStyles};
}

HRESULT reverseCurve(IVnxDrawObject& curve) {
    std::optional<RecordBlock> record;
    const HRESULT result = readObject(curve, recordCurve, IVnxDrawObject::withoutStyles, record);
    if (FAILED(result)) return result;
    const mpplMegaPack* pack = outlineIn(*record->header());
    if (!pack) return E_FAIL;
    // The outline is reversed inside the record, which is why the same header can be written back
    // below.
    PackedOutline outline(pack);
    ReverseMegaPPLine(outline);
    return curve.WriteData(record->header());
}
