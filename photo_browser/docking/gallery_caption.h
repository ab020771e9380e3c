// The caption of a gallery: its name, the menus of its pane and the buttons that dock, minimise, maximise and close it.
#pragma once

#include <string>

#include "photo_browser/docking/gallery_kinds.h"
#include "photo_browser/widgets/caption_bar.h"

std::string GetKindCaption(GalleryKind kind); // "Folders"

class GalleryCaption : public CaptionBar {
public:
    struct State {
        int width = 0;
        bool docked = false, canDock = true, maximized = false;
    };
    void Create(HWND gallery, GalleryKind kind);
    // The menus of the pane, which gets their commands and tells how they look.
    void SetMenus(HWND pane);
    // The mode menu's button shows what is checked there. False: it has none, or nothing is.
    bool ShowMode();

    void SetText(const std::string& text);
    const std::string& GetText() const { return text; }

    void Update(const State& state);
    bool OpenMenus();            // false: there are none
    bool OpenMenu(int letter);   // the one that this letter opens; false: there is none
    int GetMinimumWidth() const; // for all menus; below it one button has them all

    void DrawText(HDC dc, bool active) const;

private:
    CCaptionButton& dockButton() { return buttons[menuCount]; }
    int widthOf(const CCaptionButton& button) const { return button.IsVisible() ? int(button.GetImageSize().cx) : 0; }
    int textWidth() const;
    void chooseMenus();

    GalleryKind kind = GalleryKind::None;
    size_t menuCount = 0;
    std::string text;
    HWND pane = nullptr;
    bool narrow = false;
};
