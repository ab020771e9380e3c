// Converts objects into curves, one by one or combined. On failure the sources aren't changed.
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
// The lines are read only during the call, so their outlines may be released afterwards.
OutlineHolder copyLines(const std::vector<const tagMEGAPLINE*>& lines) {
    auto outline = newOutline<tagMEGAPPLINE>(int32_t(lines.size()));
    for (size_t i = 0; i < lines.size(); ++i)
        copyLine(outline->lines[i], *lines[i]);
    return outline;
}

MPLOP_OP operationOf(int mode) {
    // The mode is used as an index, so unite, subtract and intersect must be 0, 1 and 2.
    // ShapeOperation rejects other modes before this.
    constexpr MPLOP_OP operations[] = {opUnite, opSubtract, opIntersect};
    return operations[mode];
}
} // namespace

// The sources are deleted only after all new curves were added.
HRESULT CSelection::replace(const Objects& old, const std::vector<NewCurve>& curves) {
    Objects made;
    HRESULT result = S_OK;
    // A curve may be placed next to its source, so the sources must still exist here.
    for (const NewCurve& curve : curves) {
        tagOBJECTDATA added;
        result = createCurve(*document, curve.shape, curve.where, curve.place, &added);
        if (FAILED(result)) break;
        made.push_back(added);
    }
    // After a failure the curves made so far leave and made becomes empty, so nothing is selected
    // below; otherwise the sources leave. If the third of three curves fails, the first two are
    // deleted and old stays.
    const Objects leaving = FAILED(result) ? std::exchange(made, {}) : old;
    if (!leaving.empty()) {
        const HRESULT deleted = document->DeleteObjects(leaving.data(), uint32_t(leaving.size()));
        // The first error counts, so cleaning up can't hide a failed creation.
        if (SUCCEEDED(result)) result = deleted;
    }
    addFree(made);
    return result;
}

HRESULT CSelection::replaceEach(uint32_t code, uint32_t caption,
                                const std::function<std::vector<StyledShape>(const CCustomObject&)>& shapesOf) {
    return exported(
        [&]() -> HRESULT {
            // All shapes are computed before edit starts. An object that gives none keeps its
            // place and isn't deleted, and if no object gives any, edit isn't called.
            Objects old;
            std::vector<NewCurve> curves;
            for (const tagOBJECTDATA& object : inDocumentOrder()) {
                std::vector<StyledShape> shapes = shapesOf(*object.object);
                if (shapes.empty()) continue;
                old.push_back(object);
                for (StyledShape& shape : shapes)
                    curves.push_back({std::move(shape), object});
            }
            return old.empty() ? S_FALSE : edit(code, caption, [&] { return replace(old, curves); });
        },
        E_OUTOFMEMORY);
}

HRESULT CSelection::ConvertToShapes() {
    return replaceEach(SelectionCode::convertToShapes, ids::ToShapesStep, [](const CCustomObject& object) {
        std::vector<StyledShape> shapes;
        IVnxDrawObject* drawn = object.implementation();
        // If no shape is added, the empty list tells replaceEach to leave the object alone.
        if (drawn && drawn->CanDo(IVnxDrawObject::toBecomeShapes) == S_OK) drawn->GetShapes(&shapes);
        return shapes;
    });
}

HRESULT CSelection::BreakApart() {
    if (!data) return E_UNEXPECTED;
    return replaceEach(SelectionCode::breakApart, ids::BreakApartStep, [](const CCustomObject& object) {
        std::vector<StyledShape> parts;
        const auto curve = object.kind() == ObjectKind::curve ? curveOf(object) : std::nullopt;
        // A curve with a single line would only be replaced by its equal, so it's skipped. One
        // with 3 lines gives 3 curves with the same styles.
        if (curve && curve->outline->count > 1)
            for (const tagMEGAPLINE& line : *curve->outline)
                parts.push_back({copyLines({&line}), curve->styles});
        return parts;
    });
}

// The result has the styles of the object that was selected first.
HRESULT CSelection::Combine() {
    return exported(
        [&]() -> HRESULT {
            if (!data) return E_UNEXPECTED;
            drop();
            if (entries.size() < 2) return S_FALSE;
            std::vector<StyledShape> parts;
            // The callbacks below can't stop the walk, so a shape without a curve is remembered
            // and the whole command is abandoned before any change.
            bool isComplete = true;
            // The first entry is the one selected first, whatever its place in document order. The
            // new curve goes after it.
            const tagOBJECTDATA first = objectOf(entries.GetFirst()->item.get())->place();
            entries.forEach([&](const Holder<CStdNode>& entry) {
                forEachShape(objectOf(entry.get())->place(), [&](const CCustomObject& shape) {
                    auto curve = curveOf(shape);
                    isComplete &= curve.has_value();
                    if (curve) parts.push_back(std::move(*curve));
                });
            });
            if (!isComplete || parts.empty()) return S_FALSE;
            // These pointers lead into the outlines owned by parts, so parts must stay unchanged
            // until copyLines has copied them.
            std::vector<const tagMEGAPLINE*> lines;
            for (const StyledShape& part : parts)
                for (const tagMEGAPLINE& line : *part.outline)
                    lines.push_back(&line);
            std::vector<NewCurve> whole(1);
            whole[0] = {{copyLines(lines), parts[0].styles}, first, IVnxDocument::after};
            return edit(SelectionCode::combine, ids::CombineStep, [&] { return replace(inDocumentOrder(), whole); });
        },
        E_OUTOFMEMORY);
}

namespace {
std::vector<tagMEGAPPLINE*> outlinesOf(const std::vector<StyledShape>& shapes) {
    std::vector<tagMEGAPPLINE*> outlines;
    for (const StyledShape& shape : shapes)
        outlines.push_back(shape.outline.get());
    return outlines;
}

// Combines all shapes into one or, to subtract, removes the others from each shape. Empty results are omitted.
std::vector<StyledShape> joinShapes(const std::vector<StyledShape>& shapes, int mode,
                                    const std::vector<StyledShape>& others) {
    std::vector<tagMEGAPPLINE*> first = outlinesOf(shapes), second = outlinesOf(others);
    // The loop handles this many shapes at once. To unite 3 shapes it runs once with all 3; to
    // subtract it runs 3 times, each with one shape and all the others. With no shapes it doesn't
    // run at all, so a step of 0 does no harm.
    const size_t step = mode == IVnxSelection::subtract ? 1 : first.size();
    std::vector<StyledShape> results;
    for (size_t i = 0; i < first.size(); i += step) {
        OutlineHolder outline(MEGAPPLINE_Operator().CreateOutput(first.data() + i, int(step), second.data(),
                                                                 int(second.size()), operationOf(mode)));
        // The styles come from the first shape of the pass, so a united curve gets those of the
        // first source in document order.
        if (outline && outline->count > 0) results.push_back({std::move(outline), shapes[i].styles});
    }
    return results;
}
} // namespace

// Computes all outlines before the first change, so that a failure changes nothing.
HRESULT CSelection::ShapeOperation(int mode, bool keepSources, tagVNXTRANSPORTHEADER** curves, uint32_t count) {
    if (!data) return E_UNEXPECTED;
    const bool eachAlone = mode == subtract;
    // Only subtracting uses the given curves; the other modes ignore them. The range is tested
    // here because operationOf doesn't.
    if (mode < unite || mode > intersect || (eachAlone && (!curves || count == 0))) return E_INVALIDARG;
    return exported(
        [&]() -> HRESULT {
            const Objects sources = inDocumentOrder();
            if (sources.size() < (eachAlone ? 1 : 2)) return S_FALSE;
            CStdNode* const active = pageOf(page.get())->layer(resolve(-1));
            const bool isOpen = active && isSelectable(active, sources.back().node);
            // Uses another layer if the active one is hidden or locked, where the result couldn't be selected.
            const tagOBJECTDATA end = {isOpen ? active : sources.back().layer, page.get()};
            std::vector<StyledShape> shapes, others;
            for (const tagOBJECTDATA& object : sources) {
                auto shape = curveOf(*object.object);
                if (!shape) return S_FALSE;
                shapes.push_back(std::move(*shape));
            }
            for (uint32_t i = 0; eachAlone && i < count; ++i) {
                auto other = curves[i] ? curveOf(*curves[i]) : std::nullopt;
                if (!other) return E_INVALIDARG;
                others.push_back(std::move(*other));
            }
            std::vector<NewCurve> results;
            // Shapes with an empty result have no entry here, but their sources are still deleted
            // unless keepSources is set.
            for (StyledShape& result : joinShapes(shapes, mode, others))
                results.push_back({std::move(result), end});
            return edit(SelectionCode::shapeOperation, 0, [&] {
                // The kept sources are deselected, so that only the results are selected
                // afterwards.
                if (keepSources) removeAll();
                return replace(keepSources ? Objects() : sources, results);
            });
        },
        E_FAIL);
}
