// Paints pages on any device: in parallel on all cores, antialiased, and with transparency.
#pragma once

#include <functional>
#include <optional>

#include "common/drawing/colors.h"
#include "common/drawing/draw_device.h"
#include "platform/graphics/gdi.h"

class IVnxDrawContext;
class Picture;

#pragma GCC visibility push(default)

// The parts to be painted, from the bottom to the top. All functions are called on several threads at once.
class PaintedScene {
public:
    virtual ~PaintedScene() = default;
    virtual size_t size() const = 0;
    virtual void draw(size_t part, IVnxDrawContext& context) const = 0;
    virtual bool getBounds(size_t part, RECT& bounds) const = 0; // in document units; false: it is empty
    virtual bool isTransparent(size_t part) const = 0;
    // The picture that draw() passes to DrawStoredPicture(), with its corners; null: none.
    virtual const Picture* getPicture(size_t /*part*/, POINT (&/*corners*/)[4]) const { return nullptr; }
    // Whether it is a picture with transparent pixels. Only used for metafiles without alpha channels.
    virtual bool hasClearPixels(size_t /*part*/) const { return false; }
    // Whether a picture fills a shape or a turned frame. Only used for old metafiles, which can't clip pictures.
    virtual bool hasClippedPicture(size_t /*part*/) const { return false; }
    // Marks the beginning and the end of layers in enhanced metafiles. Called before each part, and after the last one.
    virtual void markLayers(HDC, size_t /*next*/) const {}
};

// Maps the document to a device: pixel = (place - documentOrigin) * zoom + viewOrigin.
struct PagePlace {
    double zoom = 1;
    POINT viewOrigin, documentOrigin;

    static PagePlace fit(const RECT& source, const RECT& target); // centred, as large as possible
    PagePlace finer(int factor, POINT corner) const;              // scaled by `factor`; `corner` is then at 0, 0
};

struct ScenePass {
    DrawDevice state;
    std::optional<tagCOLORDATALITE> replacement; // draws everything in this colour
    int resolution = 300;                        // dots per inch for transparent parts on paper
    std::function<bool()> onObject; // called after each object on the calling thread; false cancels; may be empty
    std::function<bool()> goesOn;   // called on all threads before each object; false cancels; may be empty
};

// Returns false if it was cancelled. The area is in pixels; everything outside of it is clipped.
bool paintScene(const PaintedScene& scene, const ScenePass& pass, HDC dc, const PagePlace& place, const RECT& area);

#pragma GCC visibility pop
