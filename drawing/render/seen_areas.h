// Imported operations that depend on the pixels below them. The drawing gets a picture of the affected area instead, as
// it looks in the complete metafile.
#pragma once

#include <functional>
#include <memory>

#include "drawing/painting/canvas.h"
#include "drawing/render/import_clips.h"
#include "drawing/render/import_records.h"

class SeenAreas {
public:
    using DrawWhole = std::function<void(HDC dc, SIZE pixels)>; // draws the complete imported picture

    SeenAreas(SIZE pixels, DrawWhole drawWhole) // size of the recording context
        : pixels(pixels)
        , drawWhole(std::move(drawWhole)) {}

    void add(const Outline& outline, double around = 0);
    // To be called before drawing something else, and at the end. Neighbouring areas that were added in a row are
    // joined into one picture.
    enum Moment { Between, End };
    void put(ImportRecords& out, const ImportClips& clips, Moment moment);

private:
    const SIZE pixels;
    const DrawWhole drawWhole;
    std::unique_ptr<Canvas> whole; // created when it is needed
    std::vector<RECT> areas;       // in pixels of `whole`
    double shown = 0;              // total number of pixels in pictures
};
