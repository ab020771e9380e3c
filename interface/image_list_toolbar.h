// The toolbars of command bars: flat buttons in the colours of the skin, and other controls between them.
#pragma once

#include <memory>

#include "interface/resource_picture.h"
#include "platform/classes/bars.h"
#include "platform/classes/gdi_objects.h"
#include "platform/classes/tool_tip_ctrl.h"

class CImageListToolBar : public CToolBar {
public:
    CImageListToolBar();

    // `parent` is the surrounding bar; `owner` gets the commands and updates their state.
    bool Create(HWND parent, HWND owner, UINT menuId, HMODULE module = nullptr);

    // One picture for each button from left to right; a strip contains several. Places of controls need no picture.
    void ResetImages();
    void AddImage(const ResourcePicture& picture);

    // Reserves `width` for the command and puts the control there, with the command's name as tooltip. Controls must be
    // placed from left to right: this moves the following buttons, but not controls that were placed before.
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
