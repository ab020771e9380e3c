// Small controls for dialogs about colours and pictures.
#pragma once

#include "interface/resource_picture.h"
#include "platform/classes/basic_controls.h"

class CImageStatic : public CStatic {
public:
    void LoadImages(const ResourcePicture& picture, int imageWidth, COLORREF mask); // initially shows the first one

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnPaint();
    void OnColorChange();

    CImageList images;
    ResourcePicture picture;
    int width = 0;
    COLORREF mask = 0;
};

// An owner-drawn button that shows the gradient between two colours.
class CGradientBar : public CButton {
public:
    void SetColors(COLORREF first, COLORREF last); // the parent must repaint the control

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnDrawItem(const DRAWITEMSTRUCT& item) const;
    COLORREF start = 0, end = 0;
};

class CHexColorEdit : public CEdit { // a field for colours such as "#FF8000"
public:
    void SetColor(COLORREF color);
    COLORREF GetColor() const; // 0 if the text is invalid
};
