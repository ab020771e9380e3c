// Which part of the document a view shows, and how it gets from one to another.
#pragma once

#include <vector>

#include "drawing/geometry/flatten.h"
#include "drawing/render/page_painter.h"

class ViewPlace {
public:
    const PagePlace& place() const { return now; }
    const RECT& client() const { return area; }
    RECT shown() const; // in document units

    void setClient(const RECT& client);         // the middle stays where it was
    void show(const RECT& rect);                // as large as it fits; the old place is kept for goBack()
    void scale(double factor, const POINT* at); // a place of the document that stays where it is; null: the middle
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
