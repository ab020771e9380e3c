// Creates a text in a dragged frame, on a dragged line, or along a clicked curve. After a click elsewhere, the host
// asks for the size.
#pragma once

#include "drawing/document/object_records.h"
#include "drawing_tools/base/track_tool.h"

class CTextFrameCreateTool final : public CTrackTool {
public:
    CTextFrameCreateTool();

private:
    HRESULT OnAttach(HWND mainFrame) override;
    void SetStartPoint(POINT& start) override;
    void TrackPoint(POINT& current) override;
    void SetEndPoint(POINT& end) override;
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override;
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;
    HRESULT OnModifierDown(uint32_t key) override { return switchOption(key); }
    HRESULT OnModifierUp(uint32_t key) override { return switchOption(key); }
    HRESULT OnCommand(const InvokedItem& command) override;

    HRESULT switchOption(uint32_t key) const;
    OutlineHolder curveAt(IVnxMapper& mapper, POINT point, tagOBJECTDATA& curve) const;
    ObjectFrame frameOnLine(POINT from, POINT to) const;
    ObjectFrame frameBetween(POINT a, POINT b) const;
    HRESULT add(const ObjectFrame& frame, const tagMEGAPPLINE* path) const;

    bool isOnLine = false; // false: in a frame
    bool isConstrained = false;
    int lineHeight = 0; // a tenth of the sum of the visible width and height
};
