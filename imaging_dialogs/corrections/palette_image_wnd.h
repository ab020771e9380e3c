// A picture in a dialog: fitted, or zoomed in steps and moved by scroll bars. A click or a dragged rectangle shows more
// of the details, a click with Shift less of them; a menu has the same. The parent hears of each click (ViewChanged).
#pragma once

#include <functional>

#include "interface/picture_place.h"
#include "interface/zoomed_bitmap.h"
#include "platform/classes/wnd.h"

class CPaletteImageWnd : public CWnd {
public:
    static constexpr int ViewChanged = 1231;
    static bool RegisterWindowClass(); // "DLGPALETTEIMAGEWND", for templates

    void SetImage(OwnedImage next); // none: only the ground. A picture of the same size is seen where the old one was
    HIMAGE GetImage() const { return image.get(); }
    void ShowSamePartAs(const CPaletteImageWnd& other);

    void SetZoom(int percent); // the nearest step; where the mouse was used last comes to the middle
    int GetZoom() const;       // also of a fitted picture
    void ShowWhole();          // as large as the window

    std::function<void()> onScroll;

private:
    const MessageMap& GetMessageMap() const override;
    void OnAttach() override;
    void OnPaint();
    void OnSize();
    template <int bar>
    void OnScroll(int code);
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp(UINT keys);
    void OnCaptureChanged();
    void OnRButtonDown(UINT keys, POINT point);
    Answer OnSetCursor(HWND, int hit);
    void OnZoomCommand(UINT id);

    void zoomTo(float zoom);
    void zoomIntoDragged();
    void updateBars();
    bool canZoomOut() const;

    OwnedImage image, flat; // flat: over white, in place of one with transparent parts
    PicturePlace place;
    ZoomedPart kept;
    ZoomedView keptView;
    RECT dragged{-1, -1, -1, -1}; // from where the button went down to where the mouse is; stays afterwards
    bool isDragging = false, isSettingBars = false;
};
