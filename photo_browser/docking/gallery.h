// A window with a caption that contains one pane. It is either docked in the main frame or floats in its own frame. The
// last position is remembered for each kind of gallery. Closing destroys a gallery, except for the tree and the viewer,
// which are only hidden.
#pragma once

#include <functional>

#include "photo_browser/docking/dock_layout.h"
#include "photo_browser/docking/gallery_caption.h"
#include "platform/classes/wnd.h"

class CGalleryFloatBar;
class GallerySite;

class CGallery : public CWnd, public DockPane {
public:
    CGallery(GallerySite& site, GalleryKind kind);

    bool Create(); // creates it hidden, neither docked nor floating

    void SetCaption(const std::string& text);
    void FlashCaption();  // makes the user notice the gallery
    void UpdateButtons(); // to be called when something has changed that the caption shows

    bool IsDocked() const;
    CGalleryFloatBar* GetFrame() const; // null unless it floats
    bool HasPlace() const { return IsDocked() || GetFrame(); }
    bool IsShown() const { return shown; }
    bool IsFullScreen() const { return fullScreen; }
    bool WillDockAgain() const { return dockAgain; } // when it leaves full screen
    // Browsers and editors get the focus with a click on their caption and when they are docked. The folder tree and
    // the viewer leave it to the pane that has it. Otherwise a Delete that is meant for pictures could reach a folder.
    bool TakesKeys() const { return kind != GalleryKind::Tree && kind != GalleryKind::Preview; }

    // These restore the last position of its kind. If there isn't enough room, Dock() returns false and leaves the
    // gallery hidden.
    bool Dock();
    void Float();
    void RecalcDocking(); // docks or floats, as its kind did last
    // Calls move(), which docks, floats or opens the gallery, and then returns the focus to the pane that had it.
    // Otherwise a Delete that is meant for pictures could reach the folder tree.
    void LeaveKeys(const std::function<void()>& move);
    // For floating galleries; the main frame comes to the front when one of its panes gets the focus.
    void ShowOverMainFrame();
    void RestoreFullScreen();    // takes over the last full-screen state of its kind; to be called before Float()
    void SetFullScreen(bool on); // a docked gallery floats until it leaves full screen
    void ToggleFullScreen() { SetFullScreen(!fullScreen); }
    void SaveState(); // stores the position for its kind
    // Returns false if the gallery or the user refuses. If a docked gallery is shown full screen, only leaves full
    // screen.
    bool Close();

    virtual bool CanClose() { return true; }
    virtual void SetShown(bool on) { shown = on; }
    virtual void SaveContent(const std::string& section) const;
    virtual void LoadContent(const std::string& section);

    bool onTop = false; // keeps its frame above other windows
    bool autoDelete = true;

    const MessageMap& GetMessageMap() const override;
    bool PreTranslateMessage(MSG& message) override;

protected:
    virtual void OnFullScreenChanged() {}
    void OnSize();

    GallerySite& site;
    GalleryCaption caption;

private:
    void saveDockedPlace(DockPlace place);
    void OnNcCalcSize(NCCALCSIZE_PARAMS& sizes);
    void OnNcPaint();
    int OnNcHitTest(POINT screen);
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp(UINT keys, POINT point);
    void OnPaintCaptionBack(WPARAM rect, LPARAM dc);
    void OnFrameActive(WPARAM active);
    void OnSkinChanged() { updateFrame(); }
    void OnToggleDock();
    void OnMinimize();
    void OnMaximize();
    void OnKeepOnTop();
    void OnClose() { Close(); }
    void OnTimer();

    void changeFullScreen(bool on);
    void showInMainFrame();
    void updateFrame();
    POINT inWindow(POINT point, HWND from) const;
    void paintCaption(bool active);

    bool shown = false, fullScreen = false;
    bool dockAgain = false;
};
