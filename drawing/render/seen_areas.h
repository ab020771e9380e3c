// What depends on the things below it: in a drawing it is a picture of the area, as that looks in the end.
#pragma once

#include <functional>
#include <memory>

#include "drawing/painting/canvas.h"
#include "drawing/render/import_clips.h"
#include "drawing/render/import_records.h"

class SeenAreas {
public:
    using DrawWhole = std::function<void(HDC dc, SIZE pixels)>; // the whole imported picture

    SeenAreas(SIZE pixels, DrawWhole drawWhole) // of the recording context
        : pixels(pixels)
        , drawWhole(std::move(drawWhole)) {}

    void add(const Outline& outline, double around = 0);
    // Before something else is drawn, and in the end. What was added in a row and touches comes as one picture.
    enum Moment { Between, End };
    void put(ImportRecords& out, const ImportClips& clips, Moment moment);

private:
    const SIZE pixels;
    const DrawWhole drawWhole;
    std::unique_ptr<Canvas> whole; // made when something needs it
    std::vector<RECT> areas;       // in its pixels
    double shown = 0;              // pixels in pictures so far
};
