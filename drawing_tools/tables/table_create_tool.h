// Creates an empty table in a dragged rectangle. After a click, the host asks for the size.
#pragma once

#include "drawing/document/object_records.h"
#include "drawing_tools/base/track_tool.h"

class CTableCreateTool final : public CTrackTool {
public:
    CTableCreateTool();

private:
    void SetStartPoint(POINT& start) override { start = snapped(dragMapper(), dragPage, start); }
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override;
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;

    HRESULT add(const ObjectFrame& frame, uint32_t rows, uint32_t columns);
};
