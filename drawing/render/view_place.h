// The visible part of the document in a view: zooming, scrolling, and returning to previous places.
#pragma once

#include <vector>

#include "drawing/geometry/flatten.h"
#include "drawing/render/page_painter.h"

class ViewPlace {
public:
    const PagePlace& place() const { return now; }
    const RECT& client() const { return area; }
    RECT shown() const; // in document units

    void setClient(const RECT& client);         // keeps the centre
    void show(const RECT& rect);                // as large as possible; saves the old place for goBack()
    void scale(double factor, const POINT* at); // `at` is a point of the document that doesn't move; null: the centre
    void center(const POINT& at, double zoom);
    void scroll(const SIZE& pixels);
    bool goBack();

private:
    void remember();
    void set(double zoom, RealPoint middle);
    RealPoint middle() const;

    PagePlace now;
    RECT area;
    struct Old {
        double zoom;
        RealPoint middle;
    };
    std::vector<Old> before;
};
