// A button or a menu's name in the caption that a frame or a gallery draws itself. It is no window: its owner hands the
// mouse on to it, gives it its place in window coordinates, and paints the ground below it (MSG_PAINT_CAPTION_BACK).
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "photo_browser/base/skin.h"

// The numbers up to GalleryCloseButton are those of the skin's pictures.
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
    BrowserMenuButton = 18, // all menus of a narrow browser; the next four: one menu each
    BrowserMenu0 = 19,
    BrowserMenu1,
    BrowserMenu2,
    BrowserMenu3,
    EditorMenuButton = 23, // the same for editors
    EditorMenu0 = 24,
    EditorMenu1,
    EditorMenu2,
    TreeModeButton = 27, // show which item of their menu is checked
    ViewerModeButton = 28
};

// What the buttons send to their owner when their menu has no such item.
enum CaptionCommand : UINT {
    ToggleDockCommand = 20182,
    CloseCommand = 20269,
    MinimizeCommand = 20270,
    KeepOnTopCommand = 20271,
    MaximizeCommand = 20272 // or restore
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
    // Submenu: its position within the menu's first popup, -1 for that popup itself. Menu -1: none. The command window
    // gets the commands and tells how the items look.
    void SetMenu(int menuId, int submenu, HWND commandWindow);
    void SetMenu(int menuId, int submenu);
    bool HasMenu() const { return menuId != -1; }
    bool OpensMenu() const { return HasMenu() && !opensNewPane(); } // when it is clicked now
    void SetRightAligned(bool on) { rightAligned = on; }            // the menu's right edge stands below the button's

    const std::string& GetCaption() const { return title; } // for its tooltip; "" where the button shows its text
    const std::string& GetShownText() const { return caption; }
    int GetLetter() const { return letter; } // of its menu's name, which opens it together with Alt; 0: it has none
    SIZE GetImageSize() const;

    void DrawImage(HDC dc) const;             // as it rests
    void Draw(HDC dc, SkinState state) const; // with its ground, kept out of the owner's client area
    bool HitTest(POINT point) const { return visible && enabled && rect.contains(point); }
    bool HotTrack(HDC dc, POINT point) const;

    // Draws it pressed, and runs its menu if it has one. False: the click was elsewhere. The owner calls PostCommand()
    // when the mouse is released over a button that opens none.
    bool OnClick(HDC dc, POINT point);
    void PostCommand() const;
    // For the keyboard: its own menu, or the whole popup that the buttons beside it share.
    void OpenMenu(HDC dc);
    void OpenAllMenus(HDC dc);
    // Asks whether its command can be used now. True: that has changed, and it looks different.
    bool UpdateEnabled();
    // The text of the item that is checked now. False: none is.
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
    bool opensNewPane() const; // nothing of its kind is open, so there is nothing to choose from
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

// Takes away the commands whose transfer program isn't installed.
void PruneTransferMenuItems(HMENU menu);
