// The frame window of a floating gallery. It is destroyed when the gallery is removed from it.
#pragma once

#include "photo_browser/base/skin.h"
#include "photo_browser/docking/gallery_kinds.h"
#include "photo_browser/docking/placement_memory.h"
#include "platform/classes/gdi_objects.h"
#include "platform/classes/wnd.h"

class CGallery;

class CGalleryFloatBar : public CWnd, public ActiveFrame {
public:
    bool Create(GalleryKind kind); // creates it hidden; the kind determines the icon

    void Insert(CGallery& gallery); // the gallery fills the frame
    CGallery* GetGallery() const;

    // Shows the frame. With fullScreen, `place` is its position after leaving full screen.
    void Place(const FloatMemory& place, bool fullScreen);
    FloatMemory GetPlacement() const;
    void KeepOnTop(bool on);
    int HitFrame(POINT screen) const; // returns HTCLIENT if the frame can't be moved or resized at that point

    bool IsFrameActive() const override { return active; }
    const MessageMap& GetMessageMap() const override;

private:
    int OnNcHitTest(POINT screen) { return HitFrame(screen); }
    void OnNcRButtonDown(int hit, POINT screen);
    void OnSize();
    void OnGetMinMaxInfo(MINMAXINFO& limits);
    void OnActivate(int state);
    void OnSetFocus();
    void OnClose();

    bool active = false;
    Owned<HICON> icon;
};
