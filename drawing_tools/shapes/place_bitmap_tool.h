// Places an image that is in memory.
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
    int widthOfClick = 0; // width of the image after a click: half of the visible width
};
