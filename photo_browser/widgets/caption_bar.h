// The buttons in a caption that its window draws itself: the mouse on them, and their tooltips. Points are in window
// coordinates.
#pragma once

#include <memory>
#include <vector>

#include "photo_browser/widgets/caption_button.h"
#include "platform/classes/tool_tip_ctrl.h"

class CaptionBar {
public:
    void Draw(HDC dc) const;
    bool HitTest(POINT point) const { return find(point) != -1; } // a button is there

    bool HasMenuAt(POINT point) const; // a button that opens one

    // False: the point is not on a button. A menu opens at once; other buttons act when they are released.
    bool Press(POINT point);
    void Move(POINT point);
    void Release(POINT point);
    void RelayToTooltip(const MSG& message);
    bool UpdateEnabled(); // true: a button looks different, so draw them again

protected:
    void create(HWND window, size_t buttonCount);
    void place(CCaptionButton& button, int x, int captionHeight) const; // in the middle of its height
    void makeTooltips();                                                // after the buttons have found their places

    HWND owner = nullptr;
    std::vector<CCaptionButton> buttons;

private:
    int find(POINT point) const; // -1: none
    void show(int index, SkinState state) const;

    std::unique_ptr<CToolTipCtrl> tooltip;
    int pressed = -1, hot = -1;
    bool pressing = false;
};
