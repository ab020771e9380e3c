/*
 * Reads the placement of a text from its record and turns it into a matrix from own units to
 * document units, or back. The inverse is built on the forward matrix, so both follow the same
 * rules for missing sizes.
 */
#include "drawing/objects/text_placement.h"

#include <cmath>

#include "drawing/document/object_records.h"

namespace {
// The vector in the document for one of the text's own units along a side of the frame.
struct Step {
    double x, y;
    Step(POINT from, POINT to, int32_t units) {
        const double dx = double(to.x) - from.x, dy = double(to.y) - from.y;
        // A side of 30000 with 15000 units gives a step of 2. Without units the length itself
        // counts, so the step is 1. A side without length gives 0, and the matrix then has no
        // inverse.
        const double count = units > 0 ? units : std::max(std::hypot(dx, dy), 1.0);
        x = dx / count;
        y = dy / count;
    }
};
} // namespace

HRESULT textPreparePlacement(tagTEXTPLACEMENT* placement, const tagVNXTRANSPORTHEADER* record) {
    if (!placement || !record) return E_INVALIDARG;
    constexpr uint32_t pathStart = sizeof(ObjectRecordHead) + sizeof(TextBody);
    ObjectRecordHead head;
    TextBody body;
    // At least one byte must follow the body, otherwise there is nothing to validate as a path.
    if (!readRecord(*record, 0, head) || !readRecord(*record, sizeof head, body) || record->size <= pathStart)
        return E_INVALIDARG;
    placement->flags = body.flags;
    const auto* path = reinterpret_cast<const mpplMegaPack*>(reinterpret_cast<const char*>(record) + pathStart);
    // The check gets just the bytes that remain in the record; null means that the path doesn't
    // fit into them.
    placement->path = mpplMegaPackValidate(const_cast<mpplMegaPack*>(path), record->size - pathStart);
    placement->origin = head.frame[0];
    placement->along = head.frame[1];
    placement->down = head.frame[3];
    placement->width = head.width;
    placement->height = head.height;
    return placement->path ? S_OK : E_INVALIDARG;
}

HRESULT textPrepareFrameMatrix(const tagTEXTPLACEMENT* placement, tagTRANSFORMMATRIX2D* toDocument, float* scale) {
    if (!placement || !toDocument) return E_INVALIDARG;
    const Step along(placement->origin, placement->along, placement->width);
    const Step down(placement->origin, placement->down, placement->height);
    *toDocument = {along.x, along.y, down.x, down.y, double(placement->origin.x), double(placement->origin.y)};
    // Taken from the side that goes down, so a different stretch along the lines doesn't count.
    if (scale) *scale = float(std::hypot(down.x, down.y));
    return S_OK;
}

HRESULT textPrepareInvFrameMatrix(const tagTEXTPLACEMENT* placement, tagTRANSFORMMATRIX2D* fromDocument) {
    tagTRANSFORMMATRIX2D toDocument;
    const HRESULT result = textPrepareFrameMatrix(placement, &toDocument);
    if (FAILED(result) || !fromDocument) return E_INVALIDARG;
    return mtInvertMatrix(fromDocument, &toDocument) ? S_OK : E_FAIL;
}
