#include "photo_browser/docking/gallery_site.h"

#include <algorithm>
#include <set>

#include "photo_browser/base/app_context.h"
#include "photo_browser/base/settings.h"
#include "platform/base/settings_store.h"
#include "platform/graphics/scale.h"

namespace {
constexpr int sideWidth = 240;

bool isEditor(const CGallery* gallery) { return gallery->kind == GalleryKind::Editor; }

// Returns false if the gallery refuses. If the first call has only left full screen, closes it again.
bool closeForGood(CGallery& gallery) {
    const HWND window = gallery;
    return gallery.Close() && (!IsWindow(window) || !gallery.HasPlace() || gallery.Close());
}

// Like closeForGood(), but a gallery that is docked after leaving full screen stays open.
bool closeFloating(CGallery& gallery) {
    const HWND window = gallery;
    return gallery.Close() && (!IsWindow(window) || !gallery.GetFrame() || gallery.Close());
}

// Asks all galleries in turn. While one of them asks the user, others may be closed; these are skipped.
template <typename Question>
bool allAgree(const std::vector<CGallery*>& galleries, const Question& agrees) {
    std::vector<HWND> windows;
    for (const CGallery* gallery : galleries)
        windows.push_back(*gallery);
    return std::ranges::all_of(windows, [&](HWND window) {
        auto* gallery = objectOf<CGallery>(window);
        return !gallery || agrees(*gallery);
    });
}
} // namespace

GallerySite::GallerySite(CAppContext& context)
    : context(context)
    , tree(*this, GalleryKind::Tree)
    , viewer(*this, GalleryKind::Preview) {
    tree.autoDelete = viewer.autoDelete = false;
}

bool GallerySite::CreateBar(const RECT& place) {
    if (!bar.Create(home, place) || !viewer.Create() || !tree.Create()) return false;
    context.SetTreeAndViewer(dynamic_cast<TreePane*>(tree.GetContent()),
                             dynamic_cast<ViewerPane*>(viewer.GetContent()));
    for (CGallery* gallery : floating.GetGalleries())
        gallery->UpdateButtons(); // it can be docked now
    return true;
}

// ---- galleries ------------------------------------------------------------------------------------------------------

CGalleryView* GallerySite::NewGallery(GalleryKind kind) {
    auto gallery = std::make_unique<CGalleryView>(*this, kind);
    if (!gallery->Create()) return nullptr;
    CGalleryView* made = gallery.get();
    CWnd::LiveWithWindow(std::move(gallery));
    context.RefreshPane(made->GetContent());
    return made;
}

// Returns null if the tree or the viewer is already used, since damaged settings may contain it twice.
CGallery* GallerySite::takeOrMake(GalleryKind kind) {
    if (kind == GalleryKind::Tree) return tree.HasPlace() ? nullptr : &tree;
    if (kind == GalleryKind::Preview) return viewer.HasPlace() ? nullptr : &viewer;
    return NewGallery(kind);
}

CGalleryView* GallerySite::FindGallery(const Pane& pane) const {
    return objectOf<CGalleryView>(GetParent(pane.PaneWindow()));
}

void GallerySite::Activate(const Pane& pane) {
    CGalleryView* gallery = FindGallery(pane);
    if (!gallery) return;
    const HWND window = GetTopLevel(*gallery);
    if (IsIconic(window)) {
        ShowWindow(window, SW_RESTORE);
        WaitUntilShown(window); // the window manager puts it on top, so only then another one can be raised above it
    }
    // If the main frame is already in front, raising it again would only cover floating panes.
    if (window != home || GetForegroundWindow() != home) SetForegroundWindow(window);
    SetFocus(pane.PaneWindow());
    gallery->FlashCaption();
}

void GallerySite::Release(CGallery& gallery) {
    CGalleryFloatBar* frame = gallery.GetFrame();
    bar.Remove(gallery);
    ShowWindow(gallery, SW_HIDE);
    SetParent(gallery, home);
    if (frame) floating.Remove(*frame);
}

// If the program was started to edit a file, it ends with its last editor.
void GallerySite::NoteClosed() {
    if (!HasBar() && floating.GetGalleries().empty()) PostMessage(home, WM_CLOSE);
}

// ---- arrangements ---------------------------------------------------------------------------------------------------

void GallerySite::ShowDefaultLayout() {
    tree.size = {px(sideWidth), GetMinPaneLength()};
    viewer.size = {px(sideWidth), px(sideWidth)};
    bar.Insert(tree, {});
    bar.Insert(viewer, {0, DockPlace::atEnd});
    tree.ResetDefaults();
    viewer.ResetDefaults();
}

void GallerySite::Save(const std::string& section) const {
    const SettingsStore::Batch together(SettingsStore::shared());
    const std::string docked = section + "\\Docked", floats = section + "\\Float";
    SettingsDeleteKeyTree(docked);
    SettingsDeleteKeyTree(floats);
    bar.Save(docked);
    floating.Save(floats);
}

void GallerySite::LoadDocked(const std::string& section, DockedEditors editors) {
    std::set<GalleryKind> single;
    bar.Load(section + "\\Docked", [&](GalleryKind kind) -> CGallery* {
        const bool isSingle = kind == GalleryKind::Tree || kind == GalleryKind::Preview ||
                              (kind == GalleryKind::Editor && editors == DockedEditors::FirstOnly);
        return isSingle && !single.insert(kind).second ? nullptr : takeOrMake(kind);
    });
    for (CGalleryView* closed : {&tree, &viewer})
        if (!closed->HasPlace()) closed->ResetDefaults();
}

void GallerySite::LoadFloating(const std::string& section) {
    // Editors would return without their pictures and only cover the browser.
    floating.Load(section + "\\Float",
                  [this](GalleryKind kind) { return kind == GalleryKind::Editor ? nullptr : takeOrMake(kind); });
}

void GallerySite::RememberPlaces() const {
    for (CGallery* gallery : bar.GetGalleries())
        gallery->SaveState();
}

// ---- closing --------------------------------------------------------------------------------------------------------

bool GallerySite::CloseAll() {
    // Editors first, since only they may refuse.
    for (const bool editors : {true, false}) {
        std::vector<CGallery*> all = floating.GetGalleries();
        std::ranges::copy(bar.GetGalleries(), std::back_inserter(all));
        const auto closes = [&](CGallery& gallery) { return isEditor(&gallery) != editors || closeForGood(gallery); };
        if (!allAgree(all, closes)) return false;
    }
    return true;
}

bool GallerySite::CanEnd() {
    return allAgree(
               floating.GetGalleries(),
               [](CGallery& gallery) { return isEditor(&gallery) ? closeFloating(gallery) : gallery.CanClose(); }) &&
           allAgree(bar.GetGalleries(), [](CGallery& gallery) { return !isEditor(&gallery) || gallery.CanClose(); });
}

void GallerySite::DestroyAll() {
    floating.DestroyAll();
    if (HasBar()) DestroyWindow(bar);
}
