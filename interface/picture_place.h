// Where a zoomed picture stands in its window: in the middle as long as it fits, else moved by scroll bars, whose place
// is taken from the window's. Only sums, no window.
#pragma once

#include <algorithm>

#include "interface/image_geometry.h"

class PicturePlace {
public:
    static constexpr float fitted = 0, leastZoom = 0.1F, mostZoom = 16;

    void SetPicture(SIZE size) { picture = size; }
    void SetRoom(SIZE window, int barWidth, int margin); // the margin is kept around a fitted picture

    float GetZoom() const { return zoom; }
    float GetScale() const; // the zoom, also of a fitted picture
    RECT GetDisplay() const;
    SIZE GetClient() const; // without the bars
    SIZE GetFittedRoom() const { return {std::max(room.cx - 2 * margin, 0), std::max(room.cy - 2 * margin, 0)}; }
    CImageGeometry GetGeometry() const { return {GetDisplay(), picture}; }

    // What is at the anchor comes to the target. False: it has that zoom.
    bool SetZoom(float next, POINT anchor, POINT target);
    bool ScrollTo(POINT next); // how far the window's corner is from the picture's; false: nothing moves
    POINT GetScroll() const;

    float GetLargerZoom() const; // the next step
    float GetSmallerZoom() const;
    float GetZoomFor(const RECT& part) const; // shows this part of the window as large as it fits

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
