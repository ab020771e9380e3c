// Paints the objects of a page through the drawing library's context, which knows the device, the way there, the
// quality and the plate:
//     CV3Painter painter(*context, area);
//     for (const auto& object : (*layer)->objects) painter.Paint(*object->object);
// Painting changes nothing in the document. Several threads may paint it at once, each with a painter of its own.
#pragma once

#include <functional>
#include <span>

#include "common/drawing/draw_device.h"
#include "drawing/painting/draw_context.h"
#include "v3_engine/document/object.h"

class Picture;

class CV3Painter {
public:
    enum class Look { own, mask }; // a mask is black wherever something is
    // The area is in document units: objects outside it are left out.
    CV3Painter(IVnxDrawContext& context, const RECT& area, Look look = Look::own);
    ~CV3Painter();
    CV3Painter(const CV3Painter&) = delete;

    // What the page shows itself: members of combined groups and blends are painted by their owners, who call Draw().
    // False: nothing of it can be seen.
    bool Paint(const CV3Object& object);
    void Draw(const CV3Object& object);

    // For CV3Object::Draw(). The lines are one shape, filled by the even-odd rule; a line is closed when it ends where
    // it starts.
    using Lines = std::span<const std::span<const POINT>>;
    void DrawShape(Lines lines, const CV3Fill& fill, const CV3Pen& pen, POINT offset = {});
    // The shadow in its colours, then the thing itself in its own. The shadow falls by its part of the box. The second
    // draws the shadow alone.
    using DrawLook = std::function<void(const CV3Fill& fill, const CV3Pen& pen, POINT offset)>;
    void DrawWithShadow(const CV3Shadow& shadow, const CV3Bounds& box, const CV3Fill& fill, const CV3Pen& pen,
                        const DrawLook& draw);
    void DrawShadow(const CV3Shadow& shadow, const CV3Bounds& box, const std::function<void(POINT offset)>& draw);

    // Pictures of any kind fill a frame. A missing one leaves a cross.
    void DrawPicture(const Picture* picture, const Frame& frame, POINT offset = {});
    void DrawCross(const Frame& frame);
    // What can draw itself into a rectangle of pixels, whose sides may be exchanged.
    void DrawPlayed(const Frame& frame, const std::function<void(HDC dc, const RECT& pixels)>& play);

    IVnxDrawContext& context;
    const DrawDevice device;
    const CV3Bounds area;
    const double pixel; // document units
    const bool isMask;
};
