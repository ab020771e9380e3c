// Draws the outlines of the selected objects as they will be after the transformation that the user is choosing.
#include "common/drawing/mapper.h"
#include "drawing/editing/selection.h"
#include "drawing/painting/outline_output.h"
#include "drawing/plugins/tool_input.h"
#include "platform/base/exported.h"
#include "platform/base/thread.h"
#include "platform/graphics/gdi.h"

namespace {
// Draws by inverting pixels, so drawing again removes the lines.
class InvertingLines {
public:
    // Keeps the DC's state before changing it, so that the destructor gives the caller its own
    // raster operation and brush back, however the scope is left.
    explicit InvertingLines(HDC dc)
        : dc(dc)
        , saved(SaveDC(dc)) {
        SetROP2(dc, R2_NOTXORPEN);
        // Without this, closed shapes would be filled and their whole area inverted.
        SelectObject(dc, GetStockBrush(StockBrush::Null));
    }
    ~InvertingLines() { RestoreDC(dc, saved); }
    InvertingLines(const InvertingLines&) = delete;

private:
    const HDC dc;
    const int saved;
};

// Draws the mapped outlines if the object offers shapes, and otherwise its mapped frame. An
// outline that can't be mapped is left out without stopping the others.
void drawOutline(HDC dc, IVnxMapper& mapper, IVnxDrawObject& object) {
    std::vector<StyledShape> shapes;
    if (object.GetShapes(&shapes) == S_OK) {
        for (const StyledShape& shape : shapes) {
            tagMEGAPPLINE* mapped = nullptr;
            if (FAILED(mapper.TransformMegaline(shape.outline.get(), &mapped))) continue;
            MegaPPLineToHDC(dc, mapped);
            mapper.FreeMegaline(mapped);
        }
        return;
    }
    // Polyline() doesn't close a figure, so the first corner is repeated as the fifth point.
    POINT corners[5];
    if (object.GetFrame(corners) != S_OK) return;
    corners[4] = corners[0];
    POINT mapped[5];
    mapper.TransformPoints(corners, mapped, 5);
    Polyline(dc, mapped);
}

// Waits a moment for input, so that fast mouse movements aren't delayed by drawing many objects.
bool isInterrupted() {
    // 8 pauses of 25 ms, so drawing starts after about 200 ms without input.
    constexpr int tries = 8, pause = 25;
    for (int i = 0; i < tries; ++i) {
        if (IsMouseInputPending()) return true;
        Sleep(pause);
    }
    return false;
}
} // namespace

HRESULT CSelection::DrawSelection(const tagTRANSFORMMATRIX2D* matrix, intptr_t* progress, HDC dc, IVnxMapper* mapper) {
    if (!data) return E_UNEXPECTED;
    if (!dc || !mapper) return E_INVALIDARG;
    drop();
    if (entries.empty()) return S_FALSE;
    constexpr intptr_t complete = -1;
    // *progress is 0 when no lines are on the screen, a node when drawing stopped before it, and
    // -1 when all was drawn. A call that finds 0 draws. With another value it draws the same
    // objects again, which removes them, and sets 0. Without progress, all is drawn in one go.
    const bool isDrawing = progress && *progress == 0;
    if (isDrawing && isInterrupted()) {
        *progress = reinterpret_cast<intptr_t>(GetFirstPosition());
        return S_OK;
    }
    Holder<IVnxMapper> places;
    HRESULT result = mapper->CreateChildMapper(places.out(), true);
    if (SUCCEEDED(result)) result = places->ModifyMapping(matrix, nullptr, nullptr, nullptr, 1);
    if (FAILED(result)) return result;
    return exported(
        [&] {
            const InvertingLines lines(dc);
            for (CStdNode* node = GetFirstPosition(); node; node = GetNextPosition(node, false)) {
                const auto position = reinterpret_cast<intptr_t>(node);
                if (progress && *progress == position) { // the previous call has drawn up to here
                    *progress = 0;
                    return S_OK;
                }
                // The walk visits the members of a group by themselves, so its start and end add
                // no lines.
                if (objectOf(node)->isContainer() || objectOf(node)->isContainerEnd()) continue;
                // The node stored here is the first one not drawn. Interrupted at the third
                // object, the next call redraws two and stops.
                if (isDrawing && IsMouseInputPending()) {
                    *progress = position;
                    return S_OK;
                }
                if (objectOf(node)->implementation()) drawOutline(dc, *places, *objectOf(node)->implementation());
            }
            if (progress) *progress = isDrawing ? complete : 0;
            return S_OK;
        },
        E_OUTOFMEMORY);
}
