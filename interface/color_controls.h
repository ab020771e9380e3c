// Small controls about colours and pictures in dialogs.
#pragma once

#include "interface/resource_picture.h"
#include "platform/classes/basic_controls.h"

class CImageStatic : public CStatic {
public:
    void LoadImages(const ResourcePicture& picture, int imageWidth, COLORREF mask); // the first one is shown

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

// An owner-drawn button with all colours between two.
class CGradientBar : public CButton {
public:
    void SetColors(COLORREF first, COLORREF last); // the owner repaints

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnDrawItem(const DRAWITEMSTRUCT& item) const;
    COLORREF start = 0, end = 0;
};

class CHexColorEdit : public CEdit { // "#FF8000"
public:
    void SetColor(COLORREF color);
    COLORREF GetColor() const; // what can't be read is 0
};
