// All galleries of the program, docked and floating, with the tree and the viewer that are always there. It belongs to
// the main frame.
#pragma once

#include "photo_browser/docking/gallery_list.h"
#include "photo_browser/docking/gallery_view.h"
#include "photo_browser/docking/split_bar.h"

class GallerySite {
public:
    explicit GallerySite(CAppContext& context);
    ~GallerySite() { DestroyAll(); }

    // Home is the window in which galleries without a place wait, the main frame.
    void SetHome(HWND frame) { home = frame; }
    HWND GetHome() const { return home; }
    // The bar for docked galleries, the tree and the viewer. Before, all galleries float.
    bool CreateBar(const RECT& place);
    bool HasBar() const { return HWND(bar) != nullptr; }

    // Hidden and without a place. The context knows its pane. Null when there is no window for it.
    CGalleryView* NewGallery(GalleryKind kind);
    CGalleryView* FindGallery(const Pane& pane) const; // the one around it
    void Activate(const Pane& pane);                   // brings it to the front and shows which one it is

    // Tree above viewer at the left side.
    void ShowDefaultLayout();
    enum class FloatingEditors { Saved, LeftOut };
    void Save(const std::string& section, FloatingEditors editors) const; // "Docked" and "Float" below it
    void LoadDocked(const std::string& section);
    void LoadFloating(const std::string& section);
    void RememberPlaces() const; // of what is docked now

    // Each editor is asked once. False: somebody refuses, and what was closed stays closed.
    bool CloseAll();
    bool CanEnd(); // closes floating editors, and leaves the rest to be saved
    void DestroyAll();

    // ---- for galleries ----
    void Release(CGallery& gallery); // takes it from its place; it waits hidden at home
    void NoteClosed();

    CAppContext& context;
    CGalleryView tree, viewer;
    CGallerySplitBar bar;
    CGalleryList floating;

private:
    CGallery* takeOrMake(GalleryKind kind);

    HWND home = nullptr;
};
