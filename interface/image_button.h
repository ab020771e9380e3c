// A button in a dialog that shows a picture. Its text is its tip.
#pragma once

#include "interface/resource_picture.h"
#include "platform/classes/basic_controls.h"
#include "platform/classes/tool_tip_ctrl.h"

class CImageButton : public CButton {
public:
    // returnFocus: after a click the focus goes back to where it was. flat: nothing but the picture.
    void SetImages(const ResourcePicture& picture, COLORREF mask, bool returnFocus = false, bool flat = false);
    void ChangeImage(const ResourcePicture& picture, COLORREF mask);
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
    ResourcePicture picture;
    COLORREF mask = 0;
    bool flat = false, returnFocus = false;
    HWND previousFocus = nullptr;
};
