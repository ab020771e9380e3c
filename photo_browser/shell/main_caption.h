// The caption of the main frame: ten buttons, their menus and tooltips.
#pragma once

#include "photo_browser/widgets/caption_bar.h"

class MainCaption : public CaptionBar {
public:
    void Create(HWND frame);

    // Finds the buttons' places for a window of that width. Too narrow for all of them, it keeps one with all menus.
    void Update(int width, bool maximized);
    int GetMinimumWidth() const; // for all buttons
    int GetNarrowWidth() const;  // for those that always stay

private:
    enum Index : size_t {
        Tree,
        Viewer,
        Browsers,
        Editors,
        Workspaces,
        Preferences,
        Help,
        Minimize,
        Maximize,
        Close,
        Count
    };
};
