#include "drawing/editing/curves.h"

#include "common/drawing/document.h"
#include "drawing/document/object_record.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/measure.h"
#include "drawing/geometry/packed_outline.h"
#include "drawing/geometry/path.h"
#include "drawing/services/class_table.h"

constexpr uint32_t packStart = 68; // behind header, size and frame
constexpr std::array<int32_t, 4> noStyles = {-1, -1, -1, -1};

static mpplMegaPack* packIn(tagVNXTRANSPORTHEADER& record) {
    if (record.size < packStart + sizeof(mpplMegaPack)) return nullptr;
    auto* block = reinterpret_cast<mpplMegaPack*>(reinterpret_cast<char*>(&record) + packStart);
    return mpplMegaPackValidate(block, record.size - packStart);
}

std::optional<StyledShape> curveOf(const tagVNXTRANSPORTHEADER& record) {
    if ((record.type & recordCodeMask) != recordCurve) return {};
    const mpplMegaPack* pack = packIn(const_cast<tagVNXTRANSPORTHEADER&>(record));
    if (!pack) return {};
    OutlineHolder outline(CopyMegaPPLine(PackedOutline(pack).get()));
    if (!outline || outline->count == 0) return {};
    return StyledShape{std::move(outline), noStyles};
}

std::optional<StyledShape> curveOf(const CCustomObject& object) {
    IVnxDrawObject* drawn = object.implementation();
    constexpr uint32_t flags = IVnxDrawObject::withoutStyles;
    std::optional<RecordBlock> record;
    if (!drawn || drawn->CanDo(IVnxDrawObject::toBeCombined) != S_OK) return {};
    if (FAILED(readObject(*drawn, recordCurve, flags, record))) return {};
    auto curve = curveOf(*record->header());
    for (uint32_t role = fillRole; curve && role <= transparencyRole; ++role)
        curve->styles[role - fillRole] = drawn->GetStyle(role);
    return curve;
}

HRESULT createCurve(IVnxDocument& document, const StyledShape& shape, const tagOBJECTDATA& where, int place,
                    tagOBJECTDATA* out) {
    const int packSize = mpplMegaPackCalcSizeFromMPPL(shape.outline.get());
    if (packSize <= 0) return E_INVALIDARG;
    const uint32_t stylesAt = packStart + uint32_t(packSize);
    std::array<StyleReference, 4> references;
    for (uint32_t i = 0; i < references.size(); ++i)
        references[i] = {shape.styles[i], fillRole + i};
    const uint32_t size = stylesAt + uint32_t(references.size()) * referenceSize;
    RecordBlock record(size);
    RecordWriter writer(record.data(), recordCurve, size);
    RECT box;
    GetMPPLineBoundRect(shape.outline.get(), &box, false);
    const POINT frame[] = {{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}};
    writer.put(sizeof(tagVNXTRANSPORTHEADER), uint32_t(int64_t(box.right) - box.left));
    writer.put(sizeof(tagVNXTRANSPORTHEADER) + 4, uint32_t(int64_t(box.bottom) - box.top));
    writer.put(sizeof(tagVNXTRANSPORTHEADER) + 8, frame);
    auto* pack = reinterpret_cast<mpplMegaPack*>(static_cast<char*>(record.data()) + packStart);
    mpplMegaPackInitFromMPPL(pack, shape.outline.get(), true);
    putReferences(writer, stylesAt, references);

    const auto curve = createObject<IVnxDrawObject>(CLSID_VnxCurve);
    if (!curve) return E_OUTOFMEMORY;
    HRESULT result = curve->Init(&document);
    if (SUCCEEDED(result)) result = curve->WriteData(record.header());
    return FAILED(result) ? result : document.InsertCustomObjectAt(curve.get(), &where, place, out);
}

StyledShape lineBetween(POINT from, POINT to) {
    Path path;
    path.add(from, nodeLine);
    path.add(to, nodeEnd);
    return {toOutline(path), noStyles};
}

HRESULT reverseCurve(IVnxDrawObject& curve) {
    std::optional<RecordBlock> record;
    const HRESULT result = readObject(curve, recordCurve, IVnxDrawObject::withoutStyles, record);
    if (FAILED(result)) return result;
    const mpplMegaPack* pack = packIn(*record->header());
    if (!pack) return E_FAIL;
    PackedOutline outline(pack);
    ReverseMegaPPLine(outline);
    return curve.WriteData(record->header());
}
