// Calculates the place of a zoomed picture in its window: centred if it fits, otherwise moved by scroll bars, which
// reduce the space. Contains only calculations, independent of any window.
#pragma once

#include <algorithm>

#include "interface/image_geometry.h"

class PicturePlace {
public:
    static constexpr float fitted = 0, leastZoom = 0.1F, mostZoom = 16;

    void SetPicture(SIZE size) { picture = size; }
    // Margin: the space around a picture that is fitted to the window.
    void SetRoom(SIZE window, int barWidth, int margin);

    float GetZoom() const { return zoom; }
    float GetScale() const; // the actual scale, also of a fitted picture
    RECT GetDisplay() const;
    SIZE GetClient() const; // size without the scroll bars
    SIZE GetFittedRoom() const { return {std::max(room.cx - 2 * margin, 0), std::max(room.cy - 2 * margin, 0)}; }
    CImageGeometry GetGeometry() const { return {GetDisplay(), picture}; }

    // Zooms so that the part of the picture at `anchor` moves to `target`. False: it has this zoom already.
    bool SetZoom(float next, POINT anchor, POINT target);
    // Next: the distance from the picture's corner to that of the window; false: nothing has moved.
    bool ScrollTo(POINT next);
    POINT GetScroll() const;

    float GetLargerZoom() const; // the next zoom step
    float GetSmallerZoom() const;
    // The largest zoom step at which this part of the window still fits into it.
    float GetZoomFor(const RECT& part) const;

private:
    struct Bars {
        bool across = false, down = false;
    };
    Bars bars() const;
    SIZE zoomedSize() const;

    SIZE picture, room;
    int barWidth = 0, margin = 0;
    float zoom = fitted;
    POINT scroll;
};

bool IsSameZoom(float a, float b);
