// The caption of a gallery: its name, the menus of its pane, and buttons to dock, minimise, maximise and close it.
#pragma once

#include <string>

#include "photo_browser/docking/gallery_kinds.h"
#include "photo_browser/widgets/caption_bar.h"

std::string GetKindCaption(GalleryKind kind); // for example "Folders"

class GalleryCaption : public CaptionBar {
public:
    struct State {
        int width = 0;
        bool docked = false, canDock = true, maximized = false;
    };
    void Create(HWND gallery, GalleryKind kind);
    // Sets the pane that receives the commands of the menus and updates the state of their items.
    void SetMenus(HWND pane);
    // Shows the checked item of the mode menu on its button. Returns false if there is no such menu or no checked item.
    bool ShowMode();

    void SetText(const std::string& text);
    const std::string& GetText() const { return text; }

    void Update(const State& state);
    bool OpenMenus();            // opens all menus as one popup; returns false if there are none
    bool OpenMenu(int letter);   // opens the menu with that access key; returns false if there is none
    int GetMinimumWidth() const; // width for separate menu buttons; if it is narrower, one button contains all menus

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
