// The buttons in a caption that the window draws itself: handles mouse input and tooltips. Points are in window
// coordinates.
#pragma once

#include <memory>
#include <vector>

#include "photo_browser/widgets/caption_button.h"
#include "platform/classes/tool_tip_ctrl.h"

class CaptionBar {
public:
    void Draw(HDC dc) const;
    bool HitTest(POINT point) const { return find(point) != -1; } // returns whether a button is at the point

    bool HasMenuAt(POINT point) const; // returns whether the button at the point opens a menu

    // Returns false if there is no button at the point. Menus open immediately; other buttons act on Release().
    bool Press(POINT point);
    void Move(POINT point);
    void Release(POINT point);
    void RelayToTooltip(const MSG& message);
    bool UpdateEnabled(); // returns whether the buttons must be redrawn

protected:
    void create(HWND window, size_t buttonCount);
    void place(CCaptionButton& button, int x, int captionHeight) const; // vertically centred in the caption
    void makeTooltips();                                                // to be called after the buttons were placed

    HWND owner = nullptr;
    std::vector<CCaptionButton> buttons;

private:
    int find(POINT point) const; // -1 if there is none
    void show(int index, SkinState state) const;

    std::unique_ptr<CToolTipCtrl> tooltip;
    int pressed = -1, hot = -1;
    bool pressing = false;
};
