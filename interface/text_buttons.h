// Small buttons with a text, drawn flat in the colours of the skin.
#pragma once

#include "interface/resource_picture.h"
#include "platform/classes/basic_controls.h"

// A double click counts as two clicks.
class FlatButton : public CButton {
protected:
    const MessageMap& GetMessageMap() const override;
    virtual void DrawItem(const DRAWITEMSTRUCT& item) = 0;

private:
    void OnDrawItem(const DRAWITEMSTRUCT& item) { DrawItem(item); }
    void OnLButtonDblClk(UINT keys, POINT point);
};

class CTextButton : public FlatButton {
    void DrawItem(const DRAWITEMSTRUCT& item) override;
};

// With a triangle at the right edge, for menus and lists.
class CLabelButton : public FlatButton {
    void DrawItem(const DRAWITEMSTRUCT& item) override;
};

// With a small picture to the left of the text.
class CImageListButton : public FlatButton {
public:
    void SetImage(const ResourcePicture& picture, COLORREF mask,
                  int index); // the bitmap is a strip of pictures, each 16 x 15

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void DrawItem(const DRAWITEMSTRUCT& item) override;
    void OnColorChange();

    CImageList images;
    int image = 0;
    ResourcePicture picture;
    COLORREF mask = 0;
};

// A check box for bars.
class CBrushButton : public CButton {
protected:
    const MessageMap& GetMessageMap() const override;

private:
    HBRUSH OnCtlColor(HDC dc);
    CBrush ground;
};
