// Shows a picture in a dialog, either fitted or zoomed in steps, with scroll bars. A click or a dragged rectangle zooms
// in, a click with Shift zooms out; there is also a context menu. The parent receives ViewChanged after each click.
#pragma once

#include <functional>

#include "interface/picture_place.h"
#include "interface/zoomed_bitmap.h"
#include "platform/classes/wnd.h"

class CPaletteImageWnd : public CWnd {
public:
    static constexpr int ViewChanged = 1231;
    static bool RegisterWindowClass(); // registers "DLGPALETTEIMAGEWND" for dialog templates

    void SetImage(OwnedImage next); // null: shows no picture. A picture of the same size keeps zoom and position
    HIMAGE GetImage() const { return image.get(); }
    void ShowSamePartAs(const CPaletteImageWnd& other);

    void SetZoom(int percent); // uses the nearest step; centres the point of the last click
    int GetZoom() const;       // also valid for a fitted picture
    void ShowWhole();          // fits the picture to the window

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

    OwnedImage image, flat; // `flat`: a copy on a white background, if the image has transparent parts
    PicturePlace place;
    ZoomedPart kept;
    ZoomedView keptView;
    RECT dragged{-1, -1, -1, -1}; // from the position of the press to the pointer; kept after the release
    bool isDragging = false, isSettingBars = false;
};
