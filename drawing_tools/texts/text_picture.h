// A text in a view while somebody writes it. It is drawn in memory, over a picture of the view in which its frame is
// white, and gets into the window by inverting: a second time removes it, as with all marks of tools.
#pragma once

#include <optional>
#include <span>

#include "drawing/painting/canvas.h"
#include "platform/objects/unknown.h"

class IVnxMapper;
class IVnxView;

class TextPicture {
public:
    // The area is in pixels of the view's window, the frame's corners are the document's. The view shows all that it
    // has to, and no text of this picture.
    TextPicture(IVnxView& view, const RECT& area, std::span<const POINT> frame);
    explicit operator bool() const { return original && paper && text && marks; } // false: there is no memory

    const RECT area;
    HDC dc() const { return text.dc(); }                // of the text, in pixels of the window
    IVnxMapper* mapper() const { return places.get(); } // as the view was
    void clean() const;                                 // only white paper in the frame

    RECT change() const; // where the text isn't yet as it is shown; may be empty
    void take(const RECT& changed) const;
    void invert(HDC dc, const RECT& part) const; // as it was taken
    // Over whatever the view shows, wherever it scrolled to. Nothing after it zoomed.
    void cover(HDC dc, IVnxMapper& mapper) const;

private:
    std::optional<POINT> wayTo(IVnxMapper& mapper) const;

    const Canvas original, paper, text, marks;
    const Holder<IVnxMapper> places;
};
