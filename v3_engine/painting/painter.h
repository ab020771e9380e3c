// Paints the objects of a page through a context of the drawing library, which has the device, the transformation, the
// quality and the plate:
//     CV3Painter painter(*context, area);
//     for (const auto& object : (*layer)->objects) painter.Paint(*object->object);
// Painting doesn't change the document. Several threads may paint it at once, each with a painter of its own.
#pragma once

#include <functional>
#include <span>

#include "common/drawing/draw_device.h"
#include "drawing/painting/draw_context.h"
#include "v3_engine/document/object.h"

class Picture;

class CV3Painter {
public:
    enum class Look { own, mask }; // mask: all objects are black
    // `area` is in document units; objects outside of it are left out.
    CV3Painter(IVnxDrawContext& context, const RECT& area, Look look = Look::own);
    ~CV3Painter();
    CV3Painter(const CV3Painter&) = delete;

    // Paints an object, except members of combined groups and blends: these paint their members themselves, by Draw().
    // Returns false if nothing was painted.
    bool Paint(const CV3Object& object);
    void Draw(const CV3Object& object);

    // For implementations of CV3Object::Draw(). The lines are one shape, which is filled by the even-odd rule. A line
    // that ends where it starts is closed.
    using Lines = std::span<const std::span<const POINT>>;
    void DrawShape(Lines lines, const CV3Fill& fill, const CV3Pen& pen, POINT offset = {});
    // Draws the shadow and then the object itself: `draw` is called for both, with the look that each has. An offset in
    // percent refers to the size of `box`. DrawShadow() draws only the shadow.
    using DrawLook = std::function<void(const CV3Fill& fill, const CV3Pen& pen, POINT offset)>;
    void DrawWithShadow(const CV3Shadow& shadow, const CV3Bounds& box, const CV3Fill& fill, const CV3Pen& pen,
                        const DrawLook& draw);
    void DrawShadow(const CV3Shadow& shadow, const CV3Bounds& box, const std::function<void(POINT offset)>& draw);

    // The picture fills the frame. If it is null or damaged, a cross is drawn.
    void DrawPicture(const Picture* picture, const Frame& frame, POINT offset = {});
    void DrawCross(const Frame& frame);
    // For pictures that draw themselves: `play` is called with a rectangle in pixels. To mirror the picture, its sides
    // are exchanged.
    void DrawPlayed(const Frame& frame, const std::function<void(HDC dc, const RECT& pixels)>& play);

    IVnxDrawContext& context;
    const DrawDevice device;
    const CV3Bounds area;
    const double pixel; // size of a pixel in document units
    const bool isMask;
};
