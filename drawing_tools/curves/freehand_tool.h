// Draws a smooth curve that follows the movement of the mouse.
#pragma once

#include "drawing_tools/base/track_tool.h"

class CFreehandTool final : public CTrackTool {
public:
    CFreehandTool();

private:
    void SetStartPoint(POINT& start) override;
    void TrackPoint(POINT& current) override;
    void SetEndPoint(POINT& end) override { TrackPoint(end); }
    HRESULT OnMouseMove(IVnxView& view, POINT at) override;
    void ShowFeedback() override;
    void HideFeedback() override;
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override;
    void EndFeedback() override;
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;

    void drawFrom(size_t first, HDC dc, IVnxMapper& mapper) const;

    std::vector<POINT> stroke;
    size_t shown = 0;       // number of points that are drawn already
    bool isGrowing = false; // only new points are drawn
};
