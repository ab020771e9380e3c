/*
 * Adds an image from memory to the page as a bitmap object, in the dragged box or, after a click,
 * at half the visible width. The image first becomes a style in the document, to which the new
 * object then refers.
 */
#include "drawing_tools/shapes/place_bitmap_tool.h"

#include "KVect5Res_shapes_ids.h"
#include "drawing/document/undo.h"
#include "drawing/objects/style_transport.h"
#include "drawing_tools/base/shape_import.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

CPlaceBitmapTool::CPlaceBitmapTool(OwnedImage placed)
    : image(std::move(placed)) {
    asksOthers = false;
    // Without a usable height the ratio isn't set here, which avoids a division by zero.
    if (const int height = KBLHeight(image.get()); height > 0) ratio = double(KBLWidth(image.get())) / height;
}

void CPlaceBitmapTool::SetStartPoint(POINT& start) {
    CPlaceTool::SetStartPoint(start);
    tagVNXZOOMSTATE state;
    if (SUCCEEDED(dragView().GetZoomState(&state))) widthOfClick = state.shown.width() / 2;
}

HRESULT CPlaceBitmapTool::Commit(IVnxMapper&, POINT start, POINT end) {
    RECT box = boxBetween(start, end);
    if (!image || ratio == 0) return S_FALSE;
    // A click has no box, so the height follows from the ratio: a width of 300 at ratio 1.5 gives
    // 200.
    if (box.empty()) box = {start.x, start.y, start.x + widthOfClick, cut(start.y + widthOfClick / ratio)};
    const ShapeImport import(*document);
    StyleReference picture = {.role = bitmapRole};
    styleTransportBitmap(&picture.id, import.file(), import.target(), 0, image.get());
    if (picture.id == -1) return S_FALSE;
    const UndoStep step(document, KVect5Res_ids::PlaceBitmap);
    return import.add(dragPage, makeObjectRecord(recordBitmap, frameAround(box), 0, {&picture, 1}).header());
}
