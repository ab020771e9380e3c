// What is selected, as a picture that is dragged over the page.
#pragma once

#include <memory>

#include "drawing/painting/canvas.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/geometry/mapper.h"

constexpr size_t tooManyToShow = 50; // of the objects that are dragged; then a frame is enough

class V3DragPicture {
public:
    V3DragPicture(const CV3DocData& document, const CV3Mapper& mapper);

    // False: there is none, because it would be too large, or none for this mapper.
    bool Draw(HDC dc, const CV3Mapper& mapper, POINT way) const;
    bool IsFor(const CV3Mapper& mapper) const; // as large as there

private:
    CV3Bounds box;
    SIZE size;
    std::unique_ptr<Canvas> picture; // colours are multiplied by their alpha
};
