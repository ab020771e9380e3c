// The frame of a gallery that floats. It goes when its gallery leaves it.
#pragma once

#include "photo_browser/base/skin.h"
#include "photo_browser/docking/gallery_kinds.h"
#include "photo_browser/docking/placement_memory.h"
#include "platform/classes/gdi_objects.h"
#include "platform/classes/wnd.h"

class CGallery;

class CGalleryFloatBar : public CWnd, public ActiveFrame {
public:
    bool Create(GalleryKind kind); // hidden; the kind chooses its icon

    void Insert(CGallery& gallery); // which fills it
    CGallery* GetGallery() const;

    // Shows the frame. Full screen, the place is where it returns to.
    void Place(const FloatMemory& place, bool fullScreen);
    FloatMemory GetPlacement() const;
    void KeepOnTop(bool on);
    int HitFrame(POINT screen) const; // HTCLIENT where it is neither dragged nor resized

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
