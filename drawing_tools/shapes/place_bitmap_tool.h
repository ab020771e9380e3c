// Places an image that somebody has in memory.
#pragma once

#include "drawing_tools/shapes/place_tool.h"
#include "imaging/core/owned_image.h"

class CPlaceBitmapTool final : public CPlaceTool {
public:
    explicit CPlaceBitmapTool(OwnedImage image);

private:
    void SetStartPoint(POINT& start) override;
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;

    OwnedImage image;
    int widthOfClick = 0; // half of what the view shows
};
