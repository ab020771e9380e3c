// A text in a view while somebody writes it. It is drawn in memory, over a picture of the view in which its frame is
// white, and gets into the window by inverting: a second time removes it, as with all marks of tools.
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
    // The area is in pixels of the view's window, the frame's corners are the document's. The view shows all that it
    // has to, and no text of this picture.
    TextPicture(IVnxView& view, const RECT& area, std::span<const POINT> frame);
    explicit operator bool() const { return bool(context); } // false: there is no memory

    const RECT area;

    // ---- in memory: first the letters, as smooth as the view draws them, then what comes over them ----
    IVnxDrawContext* letters() const { return context.get(); }
    // Each for some rows of the area at least.
    void clean(const RECT& part) const;  // only white paper in the frame
    void finish(const RECT& part) const; // the letters are drawn
    HDC dc() const { return text.dc(); } // in pixels of the window
    IVnxMapper& mapper() const { return *places; }

    // ---- in the view ----
    RECT change(const RECT& part) const; // where the text isn't yet as it is shown; may be empty
    void take(const RECT& changed) const;
    void invert(HDC dc, const RECT& part) const; // as it was taken
    // Over whatever the view shows, wherever it scrolled to. Nothing after it zoomed.
    void cover(HDC dc, IVnxMapper& mapper) const;

private:
    std::optional<POINT> wayTo(IVnxMapper& mapper) const;

    const int factor; // letters are drawn so many times finer
    const Canvas original, paper, text, marks, fine;
    const Holder<IVnxMapper> places; // as they were
    Holder<IVnxDrawContext> context;
};
