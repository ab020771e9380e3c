// Custom controls in the dialog templates of effects: KBLPREVIEW shows a picture, KBLCOLORPREVIEW a colour or a
// gradient of it. They stay empty until the dialog attaches an EffectPane or EffectColorPane.
#pragma once

#include <functional>

#include "imaging/core/image_store.h"
#include "platform/classes/wnd.h"

void registerEffectPanes();

class EffectPane : public CWnd {
public:
    // Called when the pane is painted after Change(), so that several fast changes create one picture.
    std::function<OwnedImage()> make;
    std::function<void(POINT at, SIZE picture)> clicked; // at: position in the picture
    void Change();
    SIZE Room() const; // the size available for the picture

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
