// A loaded file as it is shown, with a derived class for each type. It uses data of its CViewerLoadSlot, so it must be
// destroyed before these are released.
#pragma once

#include <memory>

#include "photo_browser/viewer/drawing_page.h"
#include "photo_browser/viewer/playback.h"

class ShownItem {
public:
    virtual ~ShownItem() = default;
    virtual void Place(const RECT& area) { (void)area; }              // sets the part of the window that it occupies
    virtual void Draw(HDC dc, const RECT& area, COLORREF ground) = 0; // must fill the whole area
    virtual void SetVisible(bool visible) { (void)visible; }          // hidden while the list of details is shown
    // Called when the size hasn't changed for a moment: prepares the best quality for it.
    virtual void Improve(const RECT& area) { (void)area; }
    virtual Playback* GetPlayback() { return nullptr; }
    virtual DrawingPage* GetPages() { return nullptr; }
};

struct ShownItemOptions {
    HWND window = nullptr;
    RECT area;
    bool inSlideShow = false;
    bool asTemplate = false; // passed on to OpenDrawingPage()
};
// Returns null if the file can't be shown.
std::unique_ptr<ShownItem> MakeShownItem(const KpxLoadedImage& loaded, const std::string& path,
                                         const ShownItemOptions& options);
