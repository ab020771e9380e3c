// A dialog button that shows a picture. Its text is used as tooltip.
#pragma once

#include "interface/resource_picture.h"
#include "platform/classes/basic_controls.h"
#include "platform/classes/tool_tip_ctrl.h"

class CImageButton : public CButton {
public:
    // returnFocus: after a click, the focus returns to the previous control. flat: draws only the picture.
    void SetImages(const ResourcePicture& picture, COLORREF mask, bool returnFocus = false, bool flat = false);
    void ChangeImage(const ResourcePicture& picture, COLORREF mask);
    void SetTipText(const std::string& text);
    HWND GetPrevFocus() const { return previousFocus; } // the control that had the focus before this one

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
    CImageList images; // the normal and the disabled picture
    SIZE imageSize;
    ResourcePicture picture;
    COLORREF mask = 0;
    bool flat = false, returnFocus = false;
    HWND previousFocus = nullptr;
};
