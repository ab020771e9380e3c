// The picture of a text in a view while the user edits it. The text is drawn in memory on top of a copy of the view in
// which its frame is white. The difference to the view is drawn by inverting, so drawing it twice removes it, like all
// marks of tools.
#pragma once

#include <optional>
#include <span>

#include "drawing/painting/canvas.h"
#include "platform/objects/unknown.h"

class IVnxDrawContext;
class IVnxMapper;
class IVnxView;

class TextPicture {
public:
    // `area` is in client coordinates, the corners of the frame are in document units. The view must be up to date and
    // not show another picture of this text.
    TextPicture(IVnxView& view, const RECT& area, std::span<const POINT> frame);
    explicit operator bool() const { return bool(context); } // false: out of memory

    const RECT area;

    // ---- in memory: first the letters, antialiased like the view, then the marks on top of them ----
    IVnxDrawContext* letters() const { return context.get(); }
    // `part` must span the whole width of the area.
    void clean(const RECT& part) const;  // erases the letters
    void finish(const RECT& part) const; // to be called after the letters were drawn
    HDC dc() const { return text.dc(); } // uses client coordinates
    IVnxMapper& mapper() const { return *places; }

    // ---- in the view ----
    RECT change(const RECT& part) const; // the rectangle in which the view must be updated; may be empty
    void take(const RECT& changed) const;
    void invert(HDC dc, const RECT& part) const; // draws the difference as it was at the last take()
    // Draws the text while the view is scrolling. Does nothing if the view was zoomed.
    void cover(HDC dc, IVnxMapper& mapper) const;

private:
    std::optional<POINT> wayTo(IVnxMapper& mapper) const;

    const int factor; // factor by which the letters are drawn larger
    const Canvas original, paper, text, marks, fine;
    const Holder<IVnxMapper> places; // the mapper of the view when the picture was taken
    Holder<IVnxDrawContext> context;
};
