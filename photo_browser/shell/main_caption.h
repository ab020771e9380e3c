// The caption of the main frame: ten buttons with their menus and tooltips.
#pragma once

#include "photo_browser/widgets/caption_bar.h"

class MainCaption : public CaptionBar {
public:
    void Create(HWND frame);

    // Places the buttons for a window of that width. If it is too narrow for all, one button replaces those with menus.
    void Update(int width, bool maximized);
    int GetMinimumWidth() const; // for all buttons
    int GetNarrowWidth() const;  // for the buttons that are always visible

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
