// All galleries of the program, docked and floating. The tree and the viewer always exist. It is a member of the main
// frame.
#pragma once

#include "photo_browser/docking/gallery_list.h"
#include "photo_browser/docking/gallery_view.h"
#include "photo_browser/docking/split_bar.h"

class GallerySite {
public:
    explicit GallerySite(CAppContext& context);
    ~GallerySite() { DestroyAll(); }

    // The main frame, which is also the parent of galleries that are neither docked nor floating.
    void SetHome(HWND frame) { home = frame; }
    HWND GetHome() const { return home; }
    // Creates the bar for docked galleries, the tree and the viewer. Without it, all galleries float.
    bool CreateBar(const RECT& place);
    bool HasBar() const { return HWND(bar) != nullptr; }

    // Creates a hidden gallery, neither docked nor floating, and adds its pane to the context. Returns null on failure.
    CGalleryView* NewGallery(GalleryKind kind);
    CGalleryView* FindGallery(const Pane& pane) const; // returns the gallery that contains the pane
    void Activate(const Pane& pane);                   // brings it to the front, focuses it and flashes its caption

    // Shows the tree and the viewer in a row at the left side, with the tree on top.
    void ShowDefaultLayout();
    void Save(const std::string& section) const; // in the subsections "Docked" and "Float"
    // FirstOnly: editors would return without their pictures and only take room from the browser.
    enum class DockedEditors { All, FirstOnly };
    void LoadDocked(const std::string& section, DockedEditors editors = DockedEditors::All);
    void LoadFloating(const std::string& section); // without editors
    void RememberPlaces() const;                   // stores the positions of the docked galleries for their kinds

    // Closes all galleries; each editor is asked once. Returns false if one refuses; those closed before stay closed.
    bool CloseAll();
    bool CanEnd(); // closes the floating editors; the other galleries stay open, so that they can be saved
    void DestroyAll();

    // ---- for galleries ----
    // Undocks it or removes it from its frame; it is then a hidden child of the main frame.
    void Release(CGallery& gallery);
    void NoteClosed();

    CAppContext& context;
    CGalleryView tree, viewer;
    CGallerySplitBar bar;
    CGalleryList floating;

private:
    CGallery* takeOrMake(GalleryKind kind);

    HWND home = nullptr;
};
