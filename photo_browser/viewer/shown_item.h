// A loaded file as it appears: one class for each kind. It borrows what its slot holds, so it goes before that does.
#pragma once

#include <memory>

#include "photo_browser/viewer/drawing_page.h"
#include "photo_browser/viewer/playback.h"

class ShownItem {
public:
    virtual ~ShownItem() = default;
    virtual void Place(const RECT& area) { (void)area; }              // the part of the window that is its own
    virtual void Draw(HDC dc, const RECT& area, COLORREF ground) = 0; // fills all of it
    virtual void SetVisible(bool visible) { (void)visible; }          // the details may lie over it
    virtual void Improve(const RECT& area) { (void)area; } // now that there is time: the best look for this place
    virtual Playback* GetPlayback() { return nullptr; }
    virtual DrawingPage* GetPages() { return nullptr; }
};

struct ShownItemOptions {
    HWND window = nullptr;
    RECT area;
    bool inSlideShow = false;
    bool asTemplate = false; // how drawings are set up
};
// Null: it can't be shown.
std::unique_ptr<ShownItem> MakeShownItem(const KpxLoadedImage& loaded, const std::string& path,
                                         const ShownItemOptions& options);
