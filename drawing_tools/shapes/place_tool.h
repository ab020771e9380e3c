// Base class of tools that place existing content: at its own size where the user clicks, or fitted into a dragged
// rectangle.
#pragma once

#include "drawing_tools/base/track_tool.h"

class CPlaceTool : public CTrackTool {
protected:
    CPlaceTool();
    HRESULT OnAttach(HWND mainFrame) override;
    void OnViewActivated(IVnxView& view) override;
    void SetStartPoint(POINT& start) override;
    void TrackPoint(POINT& current) override;
    void SetEndPoint(POINT& end) override;
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override;

    double ratio = 0; // width divided by height, which is kept when dragging; 0: any
};
