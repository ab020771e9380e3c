// A picture of the selected objects, which is shown while they are dragged.
#pragma once

#include <memory>

#include "drawing/painting/canvas.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/geometry/mapper.h"

constexpr size_t tooManyToShow = 50; // if this many objects are dragged, only a frame is shown

class V3DragPicture {
public:
    V3DragPicture(const CV3DocData& document, const CV3Mapper& mapper);

    // Returns false if there is no picture, since it would be too large, or if it was made for another scale.
    bool Draw(HDC dc, const CV3Mapper& mapper, POINT way) const;
    bool IsFor(const CV3Mapper& mapper) const; // true if the picture was made for the scale of this mapper

private:
    CV3Bounds box;
    SIZE size;
    std::unique_ptr<Canvas> picture; // premultiplied
};
