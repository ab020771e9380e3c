// The caption of the main frame: ten buttons, their menus and tooltips. Points are in the frame's window coordinates.
#pragma once

#include <array>

#include "photo_browser/widgets/caption_button.h"
#include "platform/classes/tool_tip_ctrl.h"

class MainCaption {
public:
    void Create(HWND frame);

    // Finds the buttons' places for a window of that width. Too narrow for all of them, it keeps one with all menus.
    void Update(int width, bool maximized);
    int GetMinimumWidth() const; // for all buttons
    int GetNarrowWidth() const;  // for those that always stay

    void Draw(HDC dc) const;
    bool HitTest(POINT point) const; // a button is there

    // False: the point is not on a button. A menu opens at once; other buttons act when they are released.
    bool Press(POINT point);
    void Move(POINT point);
    void Release(POINT point);
    void RelayToTooltip(const MSG& message);

private:
    enum Index { Tree, Viewer, Browsers, Editors, Workspaces, Preferences, Help, Minimize, Maximize, Close, Count };
    int find(POINT point) const; // -1: none
    void show(int index, SkinState state) const;
    void place(Index index, int x);
    void makeTooltips();

    HWND frame = nullptr;
    std::array<CCaptionButton, Count> buttons;
    std::unique_ptr<CToolTipCtrl> tooltip;
    int pressed = -1, hot = -1;
    bool pressing = false;
};
