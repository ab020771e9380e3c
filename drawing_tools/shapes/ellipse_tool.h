// Edits an ellipse: its frame, and the ends of an arc or a pie slice.
#pragma once

#include "drawing_tools/shapes/frame_tool.h"

constexpr CLSID CLSID_EllipseTool = {0x1BE7FFD7, 0xDC7B, 0x11D2, {0x94, 0xBC, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};

// The base class drives the drag and calls the overrides here for the two arc handles and for the
// ellipse's own record.
class CEllipseTool final : public CFrameTool {
public:
    CEllipseTool() { mode = EditMode::ellipse; }

private:
    HRESULT readRecord(tagVNXTRANSPORTHEADER& record) override;
    HRESULT writeFrame(const ObjectFrame& changed) override;
    // Combines both dragged values, so the same outline serves a drag of the frame and a drag of
    // an arc end; the part not being dragged equals the stored one.
    OutlineHolder outline() const override { return arc(dragged, draggedBody); }

    int ownHandleAt(IVnxMapper& mapper, POINT inWindow) const override;
    HCURSOR ownCursor() const override;
    void drawOwnHandles(HDC dc, IVnxMapper& mapper) const override;
    void trackOwnHandle(int handle, POINT& current) override;
    void drawOwnHandle(HDC dc, IVnxMapper& mapper) const override;
    HRESULT commitOwnHandle() override;
    HRESULT OnPress(POINT inWindow, IVnxMapper& mapper) override;
    HRESULT OnCommand(const InvokedItem& command) override;

    enum End { first = 1, last = 2 }; // numbers of the handles
    static OutlineHolder arc(const ObjectFrame& in, const EllipseBody& of);
    static POINT endOf(const ObjectFrame& in, const EllipseBody& of, int end);
    HRESULT write(const ObjectFrame& changed, const EllipseBody& of, uint32_t step);
    void publish() const;

    // `body` is what the object holds, `draggedBody` what a drag would make of it. Each press
    // makes them equal again.
    EllipseBody body, draggedBody;
    int draggedEnd = 0;
};
