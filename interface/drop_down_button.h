// A toolbar button with two parts: the picture sends its command, the arrow opens a menu.
#pragma once

#include <functional>

#include "interface/resource_picture.h"
#include "platform/classes/basic_controls.h"

class CDropDownButton : public CButton {
public:
    // Shows the menu below the button. Returns 0 if nothing was chosen.
    using Handler = std::function<int(HWND button)>;

    explicit CDropDownButton(const ResourcePicture& picture, COLORREF mask = RGB(192, 192, 192));

    static int GetWidth();
    bool Create(HWND toolbar, UINT command, const RECT& place);
    void SetDropDownHandler(Handler newHandler) { handler = std::move(newHandler); }

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void LoadImages();
    void OnDrawItem(const DRAWITEMSTRUCT& item) const;
    void OnLButtonDown(UINT keys, POINT point);
    void OnLButtonDblClk(UINT keys, POINT point);
    void OnContextMenu();
    void OnSkinChanged();

    const ResourcePicture picture;
    const COLORREF mask;
    CImageList images; // the normal and the disabled picture
    bool isOpen = false;
    Handler handler;
};
