// Edits a rectangle: its frame and its rounded corners.
#pragma once

#include "drawing_tools/shapes/frame_tool.h"

constexpr CLSID CLSID_RectangleTool = {0x1BE7FFD6, 0xDC7B, 0x11D2, {0x94, 0xBC, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};

// Half the shortest side is the largest size that a corner can have, and the roundness is a share
// of it. The tool for drawing new shapes uses both functions too.
int halfShortestSide(const ObjectFrame& frame);
float roundnessOf(double cornerSize, const ObjectFrame& frame); // from 0 to 1

class CRectangleTool final : public CFrameTool {
public:
    CRectangleTool() { mode = EditMode::rectangle; }

private:
    HRESULT readRecord(tagVNXTRANSPORTHEADER& record) override;
    HRESULT writeFrame(const ObjectFrame& changed) override;
    OutlineHolder outline() const override;
    void onFrameDragged() override;

    int ownHandleAt(IVnxMapper& mapper, POINT inWindow) const override;
    HCURSOR ownCursor() const override;
    void drawOwnHandles(HDC dc, IVnxMapper& mapper) const override;
    void trackOwnHandle(int handle, POINT& current) override;
    void drawOwnHandle(HDC dc, IVnxMapper& mapper) const override;
    // Dragging a corner handle leaves the frame alone. writeFrame() stores the new roundness from
    // draggedRoundness.
    HRESULT commitOwnHandle() override { return writeFrame(frame); }
    HRESULT OnPress(POINT inWindow, IVnxMapper& mapper) override;
    HRESULT OnCommand(const InvokedItem& command) override;

    std::vector<POINT> roundingHandles() const;
    uint32_t cornerKind() const;
    HRESULT write(const ObjectFrame& changed, const RectangleBody& corners, uint32_t step);

    // The corners as last read from the object.
    RectangleBody body;
    // The roundness that the current drag would give; equal to the stored one when a drag begins.
    float draggedRoundness = 0;
    // Set by trackOwnHandle() and shown by drawOwnHandle().
    POINT draggedHandle;
};
