// One picture in a pane: fitted or zoomed, moved with the mouse, with a bar that tells its size.
#pragma once

#include <functional>

#include "interface/zoomed_bitmap.h"
#include "platform/classes/wnd.h"

class CImagePreview : public CWnd {
public:
    enum class Info { None, Pixels, FileSize, Both }; // the lines of the bar

    bool Create(HWND parent, const RECT& place, Info lines = Info::None);
    // Takes it over; 0: none. A reduced image stands for a picture of the size that is given with it.
    void SetImage(HIMAGE image, SIZE picture = {});
    HIMAGE GetImage() const { return image.get(); }
    SIZE GetPictureSize() const { return picture; }
    void SetSizeText(const std::string& text);

    void SetZoom(float zoom); // 0: fitted
    float GetZoom() const { return zoom; }
    void ZoomIn();
    void ZoomOut();
    POINT GetOffset() const { return offset; } // of the view within the zoomed picture
    void ScrollTo(POINT offset);

    // Takes an image over with a part that was made elsewhere, which is shown until the image or the view changes.
    void SetImageWithPart(HIMAGE image, ZoomedPart part, const ZoomedView& view);
    ZoomedView GetView(SIZE picture, float zoom) const; // where a picture of that size would stand

    std::function<void()> onScroll;     // the user has moved the picture
    std::function<bool()> onViewChange; // true: a part will follow, and until then the pane stays as it is

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnPaint();
    void OnSize();
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp();
    Answer OnSetCursor(HWND, int hit);

    RECT viewArea() const; // without the bar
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
