// What the dialogs of effects place in their templates: KBLPREVIEW shows a picture, KBLCOLORPREVIEW a colour or all
// shades of it. They stay empty until their dialog gives them their objects.
#pragma once

#include <functional>

#include "imaging/core/image_store.h"
#include "platform/classes/wnd.h"

void registerEffectPanes();

class EffectPane : public CWnd {
public:
    std::function<OwnedImage()> make; // asked when the pane is painted after a change, so quick changes cost one
    std::function<void(POINT at, SIZE picture)> clicked; // at: within the picture
    void Change();
    SIZE Room() const; // for a picture

private:
    const MessageMap& GetMessageMap() const override;
    void OnPaint();
    void OnLButtonDown(UINT keys, POINT point);
    RECT pictureRect() const;

    OwnedImage image;
    bool stale = true;
};

class EffectColorPane : public CWnd {
public:
    bool ramp = false;
    void SetColor(COLORREF newColor);

private:
    const MessageMap& GetMessageMap() const override;
    void OnPaint();

    COLORREF color = 0;
};
