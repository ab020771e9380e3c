// Paints whole pages on any device: on all cores, with smooth edges, and with what lets others shine through.
#pragma once

#include <functional>
#include <optional>

#include "common/drawing/colors.h"
#include "common/drawing/draw_device.h"
#include "platform/graphics/gdi.h"

class IVnxDrawContext;

#pragma GCC visibility push(default)

// What is painted: parts in their order, the lowest first. Asked on several threads at once.
class PaintedScene {
public:
    virtual ~PaintedScene() = default;
    virtual size_t size() const = 0;
    virtual void draw(size_t part, IVnxDrawContext& context) const = 0;
    virtual bool getBounds(size_t part, RECT& bounds) const = 0; // document units; false: it covers nothing
    virtual bool isTransparent(size_t part) const = 0;
    // Whether it is a picture that others shine through. Only old metafiles need to know: they can't mix pixels.
    virtual bool hasClearPixels(size_t /*part*/) const { return false; }
    // Enhanced metafiles may tell where layers begin and end. Called before each part, and behind the last one.
    virtual void markLayers(HDC, size_t /*next*/) const {}
};

// Where a part of the document comes to on a device: pixel = (place - documentOrigin) * zoom + viewOrigin.
struct PagePlace {
    double zoom = 1;
    POINT viewOrigin, documentOrigin;

    static PagePlace fit(const RECT& source, const RECT& target); // as large as it fits, in the middle
    PagePlace finer(int factor, POINT corner) const;              // with the pixel at the corner at 0, 0
};

struct ScenePass {
    DrawDevice state;
    std::optional<tagCOLORDATALITE> replacement; // everything in this colour
    int resolution = 300;                        // on paper: dots per inch of what has to be mixed in pixels
    std::function<bool()> onObject;              // on the calling thread, once for each; false: stop. May be empty
    std::function<bool()> goesOn;                // asked on all threads before each object; may be empty
};

// False when it was stopped. The area is in pixels; nothing is painted outside of it.
bool paintScene(const PaintedScene& scene, const ScenePass& pass, HDC dc, const PagePlace& place, const RECT& area);

#pragma GCC visibility pop
