/*
 * Turns one drag or click into a new table object. Commit() derives the rectangle from the two
 * points and lets the host's dialog, if there is one, confirm or change the numbers. It then
 * passes the frame to add(), which builds the complete record in memory: styles first, then the
 * cells and lines that refer to them. The record enters the document only at the end, within an
 * undo step.
 */
#include "drawing_tools/tables/table_create_tool.h"

#include <algorithm>

#include "KVect5Res_table_tools_ids.h"
#include "drawing/document/text_and_table_data.h"
#include "drawing/document/undo.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/style_transport.h"
#include "drawing/objects/text_layout.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/base/host_dialog.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/base/tool_classes.h"
#include "drawing_tools/base/tool_server.h"
#include "drawing_tools/shapes/size_dialogs.h"
#include "platform/windows/resources.h"

namespace {
const ServedClass served(toolServer(), CLSID_TableCreateTool, makeTool<CTableCreateTool>);
}

CTableCreateTool::CTableCreateTool() {
    isForOneDrag = editsAfterwards = true;
    ownMode = ObjectCommands::drawTable;
    cursor = LoadCursor(KmfGetResourceInstExt(), KVect5Res_ids::TableCursor);
}

void CTableCreateTool::DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) {
    POINT corners[] = {start, current};
    mapper.TransformPoints(corners, corners, 2);
    Rectangle(dc, corners[0].x, corners[0].y, corners[1].x, corners[1].y);
}

HRESULT CTableCreateTool::Commit(IVnxMapper& mapper, POINT start, POINT end) {
    using namespace SizeDialogs;
    constexpr int reach = 5; // shorter drags count as a click, in pixels
    constexpr uint32_t usual = 3;
    const bool isClick = IsNearPoint(mapper, start, end, reach);
    // The drag may go in any direction. From (150, 120) to (40, 50), the table starts at (40, 50)
    // and is 110 wide and 70 high.
    const POINT from = isClick ? start : POINT{std::min(start.x, end.x), std::min(start.y, end.y)};
    SIZE size;
    if (!isClick) size = {std::abs(end.x - start.x), std::abs(end.y - start.y)};
    uint32_t rows = usual, columns = usual;
    // Without a dialog, a dragged table gets 3 rows and 3 columns.
    if (const HostDialog dialog; dialog) {
        dialog.put(tableWidth, size.cx);
        dialog.put(tableHeight, size.cy);
        if (!dialog.run(runTable, isClick)) {
            staysOnce = true;
            return S_FALSE;
        }
        if (isClick) size = {dialog.number(tableWidth), dialog.number(tableHeight)};
        // The limit is applied before the conversion: as an unsigned number, -1 would become
        // 4294967295 rows.
        rows = uint32_t(std::max(dialog.number(tableRows), 1));
        columns = uint32_t(std::max(dialog.number(tableColumns), 1));
    }
    if (size.cx <= 0 || size.cy <= 0) return S_FALSE; // it would be impossible to select
    return add(frameAround({from.x, from.y, from.x + size.cx, from.y + size.cy}), rows, columns);
}

HRESULT CTableCreateTool::add(const ObjectFrame& frame, uint32_t rows, uint32_t columns) {
    // The size of the whole body depends on both counts and must be known before the record is
    // made. 0 means that there is no usable size.
    const uint32_t size = tableSizeOfTableData(rows, columns);
    if (size == 0) return E_OUTOFMEMORY;
    const ShapeImport import(*document);
    ShapeStyles styles = defaultStyles(import);
    if (styles.pen == -1) styles.pen = thinPen; // a table without lines would be invisible
    int32_t text = -1;
    if (const HRESULT result = styleTransportEmptyTextFromUI(&text, import.file(), import.target(), 0); FAILED(result))
        return result;

    const StyleReference own[] = {{styles.fill, fillRole}, {styles.pen, penRole}};
    RecordBlock record = makeObjectRecord(recordTable, frame, size, own);
    record.header()->type |= recordInnerStyles;
    auto* const table = static_cast<tagTABLEDATA*>(bodyOf(*record.header()));
    // The cells and lines lie inside the record's body, so these pointers are valid only as long
    // as `record` is.
    auto* const cells = tableAlloc_Init(table, rows, columns);
    // All cells start with the same empty text style, no fill (-1) and the same pen, and their
    // texts are centred vertically.
    std::fill_n(cells, size_t(rows) * columns,
                tagTABLEDATA::Cell{TextPlace::middle, {-1, text, styles.pen, styles.pen}});
    auto* const lines = itemsAt<tagTABLEDATA::Line>(table, table->firstLine);
    for (uint32_t i = 0; i < rows + columns; ++i)
        lines[i] = {i >= rows, styles.pen, 1};
    const UndoStep step(document, uint32_t(KVect5Res_ids::AddTable));
    return import.add(dragPage, record.header());
}
