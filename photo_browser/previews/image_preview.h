// One picture in a pane: fitted or zoomed, moved with the mouse, with a bar that tells its size.
#pragma once

#include <functional>

#include "interface/zoomed_bitmap.h"
#include "platform/classes/wnd.h"

class CImagePreview : public CWnd {
public:
    enum class Info { None, Pixels, FileSize, Both }; // the lines of the bar

    bool Create(HWND parent, const RECT& place, Info info = Info::None);
    void SetImage(HIMAGE image); // takes it over; 0: none
    HIMAGE GetImage() const { return image.get(); }
    void SetSizeText(const std::string& text);

    void SetZoom(float zoom); // 0: fitted
    float GetZoom() const { return zoom; }
    void ZoomIn();
    void ZoomOut();
    void ScrollTo(POINT offset);

private:
    OwnedImage image;
    float zoom = 0;
};
