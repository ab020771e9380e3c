// Shows a picture, fitted or zoomed. It can be scrolled by dragging. A bar shows its size.
#pragma once

#include <functional>

#include "interface/zoomed_bitmap.h"
#include "platform/classes/wnd.h"

class CImagePreview : public CWnd {
public:
    enum class Info { None, Pixels, FileSize, Both }; // what the bar shows

    bool Create(HWND parent, const RECT& place, Info lines = Info::None);
    // Takes ownership of the image; 0 removes it. If the image is reduced, `picture` is the original size.
    void SetImage(HIMAGE image, SIZE picture = {});
    HIMAGE GetImage() const { return image.get(); }
    SIZE GetPictureSize() const { return picture; }
    void SetSizeText(const std::string& text);

    void SetZoom(float zoom); // 0: fits the picture into the pane
    float GetZoom() const { return zoom; }
    void ZoomIn();
    void ZoomOut();
    POINT GetOffset() const { return offset; } // offset of the visible area in the zoomed picture
    void ScrollTo(POINT offset);

    // Takes ownership of the image and of an already zoomed part of it. The part is shown until the image or the view
    // changes.
    void SetImageWithPart(HIMAGE image, ZoomedPart part, const ZoomedView& view);
    // Returns the position that a picture of that size would have in the pane.
    ZoomedView GetView(SIZE picture, float zoom) const;

    std::function<void()> onScroll; // called when the user has scrolled the picture
    // Returns true if SetImageWithPart() will follow; until then the pane isn't redrawn.
    std::function<bool()> onViewChange;

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnPaint();
    void OnSize();
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp();
    Answer OnSetCursor(HWND, int hit);

    RECT viewArea() const; // the area without the bar
    int barHeight() const;
    void drawBar(HDC dc) const;
    float fitFactor() const;
    bool isLargerThanView() const;
    void changeView();

    OwnedImage image;
    SIZE picture;
    float zoom = 0;
    POINT offset;
    Info info = Info::None;
    int lineHeight = 0;
    std::string sizeText;

    ZoomedPart shown;
    ZoomedView shownView;
    POINT dragPoint;
};
