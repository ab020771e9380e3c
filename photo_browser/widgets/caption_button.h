// A button or a menu name in a caption that a frame or gallery draws itself. It isn't a window: its owner forwards
// mouse input, sets its position in window coordinates, and paints the background on request (MSG_PAINT_CAPTION_BACK).
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "photo_browser/base/skin.h"

// The values up to GalleryCloseButton equal those of SkinButton.
enum CaptionButtonType : int {
    NoCaptionButton = -1,
    MainMenuButton = 0,
    TreeButton,
    ViewerButton,
    BrowsersButton,
    EditorsButton,
    WorkspacesButton,
    PreferencesButton,
    HelpButton,
    MinimizeButton,
    MaximizeButton,
    RestoreButton,
    CloseButton,
    DockButton,
    FloatButton,
    GalleryMinimizeButton,
    GalleryMaximizeButton,
    GalleryRestoreButton,
    GalleryCloseButton,
    BrowserMenuButton = 18, // one button for all menus, if the browser is narrow; the next four show one menu each
    BrowserMenu0 = 19,
    BrowserMenu1,
    BrowserMenu2,
    BrowserMenu3,
    EditorMenuButton = 23, // the same for editors
    EditorMenu0 = 24,
    EditorMenu1,
    EditorMenu2,
    TreeModeButton = 27, // the next two show the text of their menu's checked item
    ViewerModeButton = 28
};

// Commands that buttons send to their owner, besides those of their menus.
enum CaptionCommand : UINT {
    ToggleDockCommand = 20182,
    CloseCommand = 20269,
    MinimizeCommand = 20270,
    KeepOnTopCommand = 20271,
    MaximizeCommand = 20272 // maximizes or restores
};

class CCaptionButton {
public:
    virtual ~CCaptionButton() = default;

    void Create(HWND owner, int type, bool visible = true);
    void SetType(int type);
    int GetType() const { return type; }
    void SetVisible(bool on) { visible = on; }
    bool IsVisible() const { return visible; }
    void SetRect(const RECT& place) { rect = place; }
    const RECT& GetRect() const { return rect; }
    // submenu: index within the menu's first popup; -1 stands for that popup itself. menuId: -1 for no menu. The
    // command window receives the commands and updates the state of the items.
    void SetMenu(int menuId, int submenu, HWND commandWindow);
    void SetMenu(int menuId, int submenu);
    bool HasMenu() const { return menuId != -1; }
    bool OpensMenu() const { return HasMenu() && !opensNewPane(); } // returns whether a click opens the menu now
    void SetRightAligned(bool on) { rightAligned = on; }            // aligns the menu with the button's right edge

    // Text for the tooltip; "" if the button shows its text itself.
    const std::string& GetCaption() const { return title; }
    const std::string& GetShownText() const { return caption; }
    int GetLetter() const { return letter; } // the letter that opens the menu together with Alt; 0 if there is none
    SIZE GetImageSize() const;

    void DrawImage(HDC dc) const;             // draws the normal state
    void Draw(HDC dc, SkinState state) const; // draws also the background; doesn't paint over the owner's client area
    bool HitTest(POINT point) const { return visible && enabled && rect.contains(point); }
    bool HotTrack(HDC dc, POINT point) const;

    // Draws the button pressed and, if it has a menu, runs that. Returns false if the point isn't on the button. For
    // buttons without a menu, the owner calls PostCommand() when the mouse is released.
    bool OnClick(HDC dc, POINT point);
    void PostCommand() const;
    // For keyboard access. OpenMenu() opens the button's own menu, OpenAllMenus() the popup that contains it and those
    // of the neighbouring buttons.
    void OpenMenu(HDC dc);
    void OpenAllMenus(HDC dc);
    // Updates whether the button's command is available. Returns whether that has changed, so that the button must be
    // redrawn.
    bool UpdateEnabled();
    // Shows the text of the currently checked item. Returns false if no item is checked.
    bool SelectCheckedItem();

private:
    struct Item {
        std::string label;
        UINT command;
    };
    void buildCaption();
    void loadItems(UINT menu);
    void showItem(size_t index);
    void drawPart(HDC dc, SkinState state) const;
    // True if no pane of its kind is open, so the button creates one instead of showing the list.
    bool opensNewPane() const;
    void runMenu(HDC dc, int part);
    UINT trackMenu(int part);

    HWND owner = nullptr, commandWindow = nullptr;
    int type = NoCaptionButton;
    int menuId = -1, submenu = -1, letter = 0;
    bool visible = true, enabled = true, rightAligned = false;
    RECT rect;
    std::string caption, title;
    std::vector<Item> items;
    size_t selected = 0;
};

// Removes the commands of transfer programs that aren't installed.
void PruneTransferMenuItems(HMENU menu);
