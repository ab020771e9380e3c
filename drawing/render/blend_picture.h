// A blend as it is painted: its two ends, and the steps between them.
#pragma once

#include <optional>

#include "drawing/document/draw_object.h"
#include "drawing/document/object_data.h"
#include "drawing/objects/blend_steps.h"
#include "drawing/objects/fill_pack.h"
#include "drawing/objects/pen_pack.h"

class BlendPicture {
public:
    // The container's members are the start, perhaps the path, and the end.
    BlendPicture(const CStdNode& container, IVnxStyleList* styles);
    void draw(IVnxDrawContext& context) const;
    bool getBounds(RECT* bounds) const; // with pens and shadows; false: there is nothing

private:
    struct End {
        End(IVnxDrawObject* object, IVnxStyleList* styles);
        IVnxDrawObject* const object;
        std::vector<StyledShape> shapes;
        FillPack fill;
        PenPack pen;
        BlendEnd look() const { return {shapes[0].outline.get(), fill.get()->fill, pen.get()}; }
    };
    template <typename Visit>
    void eachStep(Visit visit) const; // without the ends

    std::optional<End> start, end;
    std::vector<StyledShape> path;
    int steps = 0;
    float angle = 0;
    std::vector<tagFILLSTOP> colors;
};
