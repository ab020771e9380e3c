// A button on a toolbar in two parts: the picture gives its command, the arrow opens a menu.
#pragma once

#include <functional>

#include "interface/resource_picture.h"
#include "platform/classes/basic_controls.h"

class CDropDownButton : public CButton {
public:
    // Runs the menu below the button. 0: nothing was chosen.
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
    CImageList images; // as it is, and disabled
    bool isOpen = false;
    Handler handler;
};
