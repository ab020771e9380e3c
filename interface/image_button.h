// A button in a dialog that shows a picture. Its text is its tip.
#pragma once

#include "platform/classes/basic_controls.h"
#include "platform/classes/tool_tip_ctrl.h"

class CImageButton : public CButton {
public:
    // returnFocus: after a click the focus goes back to where it was. flat: nothing but the picture.
    void SetImages(UINT bitmapId, COLORREF mask, bool returnFocus = false, bool flat = false);
    void ChangeImage(UINT bitmapId, COLORREF mask);
    void SetTipText(const std::string& text);

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void loadImages();
    void OnColorChange();
    void OnDrawItem(const DRAWITEMSTRUCT& item);
    void OnSetFocus(HWND before);
    void OnButtonUp();
    void OnLButtonDblClk(UINT keys, POINT point);

    CToolTipCtrl toolTip;
    CImageList images; // as it is, and disabled
    SIZE imageSize;
    UINT bitmapId = 0;
    COLORREF mask = 0;
    bool flat = false, returnFocus = false;
    HWND previousFocus = nullptr;
};
