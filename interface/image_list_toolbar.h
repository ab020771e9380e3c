// The toolbars in the command bars: flat buttons in the colours of the skin, with other controls between them.
#pragma once

#include <memory>

#include "interface/resource_picture.h"
#include "platform/classes/bars.h"
#include "platform/classes/gdi_objects.h"
#include "platform/classes/tool_tip_ctrl.h"

class CImageListToolBar : public CToolBar {
public:
    CImageListToolBar();

    // In a bar that stands in the parent; commands and questions go to the owner.
    bool Create(HWND parent, HWND owner, UINT menuId, HMODULE module = nullptr);

    // One picture for each button that is one, from the left; a strip holds several. Places of controls need none.
    void ResetImages();
    void AddImage(const ResourcePicture& picture);

    // The command's place becomes that wide and gets the control, which shows the command's name as its tip. From left
    // to right: what stands behind it moves, but not the controls there.
    void PlaceControl(HWND control, UINT command, int width, int offsetY = 0);
    void PlaceControlAt(int index, HWND control, UINT command, int width, int offsetY = 0);

protected:
    const MessageMap& GetMessageMap() const override;

private:
    LRESULT OnCustomDraw(NMCUSTOMDRAW& draw);
    void OnSkinChanged();
    void drawButton(const NMCUSTOMDRAW& draw, int index) const;
    void drawSeparator(HDC dc, const RECT& rect) const;
    int imageOf(int index) const;
    std::string nameOf(UINT command);

    CImageList normal, disabled;
    CToolTipCtrl toolTip;
};
