// Objects that become curves, alone or together. Whatever fails leaves the sources as they are.
#include <algorithm>

#include "KVect5Res_editing_ids.h"
#include "drawing/editing/curves.h"
#include "drawing/editing/selection.h"
#include "drawing/geometry/boolean.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/path.h"
#include "platform/base/exported.h"

namespace ids = KVect5Res_ids;

namespace {
OutlineHolder copyLines(const std::vector<const tagMEGAPLINE*>& lines) {
    auto outline = newOutline<tagMEGAPPLINE>(int32_t(lines.size()));
    for (size_t i = 0; i < lines.size(); ++i)
        copyLine(outline->lines[i], *lines[i]);
    return outline;
}

MPLOP_OP operationOf(int mode) {
    constexpr MPLOP_OP operations[] = {opUnite, opSubtract, opIntersect};
    return operations[mode];
}
} // namespace

// The new curves come first: what they are made of goes only when all of them are there.
HRESULT CSelection::replace(const Objects& old, const std::vector<NewCurve>& curves) {
    Objects made;
    HRESULT result = S_OK;
    for (const NewCurve& curve : curves) {
        tagOBJECTDATA added;
        result = createCurve(*document, curve.shape, curve.where, curve.place, &added);
        if (FAILED(result)) break;
        made.push_back(added);
    }
    const Objects leaving = FAILED(result) ? std::exchange(made, {}) : old;
    if (!leaving.empty()) {
        const HRESULT deleted = document->DeleteObjects(leaving.data(), uint32_t(leaving.size()));
        if (SUCCEEDED(result)) result = deleted;
    }
    addFree(made);
    return result;
}

HRESULT CSelection::ConvertToShapes() {
    return edit(SelectionCode::convertToShapes, ids::ToShapesStep, [&]() -> HRESULT {
        Objects old;
        std::vector<NewCurve> curves;
        for (const tagOBJECTDATA& object : inDocumentOrder()) {
            IVnxDrawObject* drawn = object.object->implementation();
            std::vector<StyledShape> shapes;
            if (!drawn || drawn->CanDo(IVnxDrawObject::toBecomeShapes) != S_OK || drawn->GetShapes(&shapes) != S_OK)
                continue;
            old.push_back(object);
            for (StyledShape& shape : shapes)
                curves.push_back({std::move(shape), object});
        }
        return old.empty() ? S_FALSE : replace(old, curves);
    });
}

// With the looks of the one that was selected first.
HRESULT CSelection::Combine() {
    if (!data) return E_UNEXPECTED;
    drop();
    if (entries.size() < 2) return S_FALSE;
    std::vector<StyledShape> parts;
    bool isComplete = true;
    const tagOBJECTDATA first = objectOf(entries.GetFirst()->item.get())->place();
    entries.forEach([&](const Holder<CStdNode>& entry) {
        forEachShape(objectOf(entry.get())->place(), [&](const CCustomObject& shape) {
            auto curve = curveOf(shape);
            isComplete &= curve.has_value();
            if (curve) parts.push_back(std::move(*curve));
        });
    });
    if (!isComplete || parts.empty()) return S_FALSE;
    return edit(SelectionCode::combine, ids::CombineStep, [&] {
        std::vector<const tagMEGAPLINE*> lines;
        for (const StyledShape& part : parts)
            for (const tagMEGAPLINE& line : *part.outline)
                lines.push_back(&line);
        std::vector<NewCurve> whole(1);
        whole[0] = {{copyLines(lines), parts[0].styles}, first, IVnxDocument::after};
        return replace(inDocumentOrder(), whole);
    });
}

HRESULT CSelection::BreakApart() {
    return edit(SelectionCode::breakApart, ids::BreakApartStep, [&]() -> HRESULT {
        Objects old;
        std::vector<NewCurve> curves;
        for (const tagOBJECTDATA& object : inDocumentOrder()) {
            if (object.object->kind() != ObjectKind::curve) continue;
            const auto curve = curveOf(*object.object);
            if (!curve || curve->outline->count < 2) continue;
            old.push_back(object);
            for (const tagMEGAPLINE& line : *curve->outline)
                curves.push_back({{copyLines({&line}), curve->styles}, object});
        }
        return old.empty() ? S_FALSE : replace(old, curves);
    });
}

HRESULT CSelection::ShapeOperation(int mode, bool keepSources, tagVNXTRANSPORTHEADER** curves, uint32_t count) {
    if (!data) return E_UNEXPECTED;
    const bool eachAlone = mode == subtract;
    if (mode < unite || mode > intersect || (eachAlone && (!curves || count == 0))) return E_INVALIDARG;
    const Objects sources = inDocumentOrder();
    if (sources.size() < (eachAlone ? 1 : 2)) return S_FALSE;

    // All that can go wrong with the outlines comes before the first change.
    std::vector<NewCurve> results;
    const HRESULT computed = exported(
        [&]() -> HRESULT {
            std::vector<StyledShape> shapes, others;
            for (const tagOBJECTDATA& object : sources) {
                auto shape = curveOf(*object.object);
                if (!shape || !shape->outline) return S_FALSE;
                shapes.push_back(std::move(*shape));
            }
            for (uint32_t i = 0; eachAlone && i < count; ++i) {
                auto other = curves[i] ? curveOf(*curves[i]) : std::nullopt;
                if (!other || !other->outline) return E_INVALIDARG;
                others.push_back(std::move(*other));
            }
            auto outlinesOf = [](const std::vector<StyledShape>& from) {
                std::vector<tagMEGAPPLINE*> outlines;
                for (const StyledShape& shape : from)
                    outlines.push_back(shape.outline.get());
                return outlines;
            };
            std::vector<tagMEGAPPLINE*> first = outlinesOf(shapes), second = outlinesOf(others);
            const size_t step = eachAlone ? 1 : first.size();
            const tagOBJECTDATA end = {pageOf(page.get())->layer(resolve(-1)), page.get()};
            for (size_t i = 0; i < first.size(); i += step) {
                OutlineHolder outline(MEGAPPLINE_Operator().CreateOutput(first.data() + i, int(step), second.data(),
                                                                         int(second.size()), operationOf(mode)));
                if (outline && outline->count > 0) results.push_back({{std::move(outline), shapes[i].styles}, end});
            }
            return end.layer ? S_OK : E_FAIL;
        },
        E_FAIL);
    if (computed != S_OK) return computed;
    return edit(SelectionCode::shapeOperation, 0, [&] {
        if (keepSources) removeAll();
        return replace(keepSources ? Objects() : sources, results);
    });
}
