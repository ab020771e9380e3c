/*
 * Keeps track of the frames around floating galleries, stores and restores them, and passes
 * messages on to them. The list only points to the frames; each object is handed over to its
 * window, so a frame has to leave the list when it is destroyed. Save() and Load() share one
 * layout of nested sections, one level for the frame and one for the pane inside.
 */
#include "photo_browser/docking/gallery_list.h"

#include <algorithm>

#include "interface/own_messages.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/docking/dock_layout_store.h"
#include "photo_browser/docking/gallery_site.h"

CGalleryFloatBar* CGalleryList::Add(GalleryKind kind) {
    auto frame = std::make_unique<CGalleryFloatBar>();
    if (!frame->Create(kind)) return nullptr;
    // Stores the pointer first, since the next line gives the object away.
    frames.push_back(frame.get());
    CWnd::LiveWithWindow(std::move(frame));
    return frames.back();
}

void CGalleryList::Remove(CGalleryFloatBar& frame) {
    std::erase(frames, &frame);
    DestroyWindow(frame);
}

void CGalleryList::DestroyAll() {
    // Remove() shortens the list, so this checks it anew each time instead of iterating over it.
    while (!frames.empty())
        Remove(*frames.back());
}

std::vector<CGallery*> CGalleryList::GetGalleries() const {
    std::vector<CGallery*> all;
    for (const CGalleryFloatBar* frame : frames)
        if (frame->GetGallery()) all.push_back(frame->GetGallery());
    return all;
}

// ---- loading and saving ---------------------------------------------------------------------------------------------

void CGalleryList::Save(const std::string& section) const {
    const std::vector<CGallery*> galleries = GetGalleries();
    SettingsWriteInt(section, "count", int(galleries.size()));
    for (size_t i = 0; i < galleries.size(); ++i) {
        // The second gallery of "Float" gets "Float\Gallery1" for its frame and
        // "Float\Gallery1\Gallery0" for its pane. The numbers count galleries, not frames, so a
        // frame without a gallery leaves no gap.
        const std::string own = childSection(section, i), inside = childSection(own, 0);
        const CGalleryFloatBar& frame = *galleries[i]->GetFrame();
        const FloatMemory memory = frame.GetPlacement();
        const SIZE size{memory.place.width(), memory.place.height()};
        SaveGalleryPart(own, GalleryKind::FloatBar, size);
        SettingsWriteInt(own, "bZoomed", memory.showCommand == SW_SHOWMAXIMIZED);
        SettingsWriteInt(own, "posX", memory.place.left);
        SettingsWriteInt(own, "posY", memory.place.top);
        SettingsWriteInt(own, "minimized", IsIconic(frame));
        SettingsWriteInt(own, "count", 1);
        SaveGalleryPart(inside, galleries[i]->kind, size);
        galleries[i]->SaveContent(inside);
    }
}

void CGalleryList::Load(const std::string& section, const std::function<CGallery*(GalleryKind)>& makeGallery) {
    constexpr int farthest = 32768;
    const int count = LoadGalleryCount(section);
    for (int i = 0; i < count; ++i) {
        const std::string own = childSection(section, size_t(i)), inside = childSection(own, 0);
        const GalleryKind kind = LoadGalleryKind(inside);
        // The gallery comes before the frame, so that no empty frame is left behind if makeGallery
        // refuses.
        CGallery* gallery = holdsPane(kind) && LoadGalleryCount(own) > 0 ? makeGallery(kind) : nullptr;
        CGalleryFloatBar* frame = gallery ? Add(kind) : nullptr;
        if (!frame) continue;
        gallery->LoadContent(inside);
        // Has to precede Place(), which is told whether the gallery is full screen.
        gallery->RestoreFullScreen();
        frame->Insert(*gallery);
        const SIZE size = LoadGallerySize(own);
        const int left = SettingsReadInt(own, "posX", 0, 0, farthest),
                  top = SettingsReadInt(own, "posY", 0, 0, farthest);
        // If both flags are stored, minimised wins. Otherwise a normal frame appears without
        // taking the activation from another window.
        const int show = SettingsReadInt(own, "minimized", 0) ? SW_SHOWMINIMIZED
                         : SettingsReadInt(own, "bZoomed", 0) ? SW_SHOWMAXIMIZED
                                                              : SW_SHOWNOACTIVATE;
        frame->Place({{left, top, left + size.cx, top + size.cy}, show}, gallery->IsFullScreen());
    }
}

// ---- messages that docked galleries get through the main frame ------------------------------------------------------

void CGalleryList::UpdateCmdUI() const { tellAll(WM_IDLEUPDATECMDUI, true); }
void CGalleryList::OnSkinChanged() const { tellAll(MSG_SKIN_CHANGED); }

void CGalleryList::tellAll(UINT message, WPARAM wParam) const {
    // Iterates over a copy, because a handler may change the list. The search compares only
    // addresses and doesn't access a frame that is gone.
    for (const CGalleryFloatBar* frame : std::vector(frames)) {
        // Closed while another frame handled the message.
        if (std::ranges::find(frames, frame) == frames.end()) continue;
        // The handle is fetched before sending, so the frame object isn't needed any more if the
        // first message closes it.
        const HWND window = *frame;
        SendMessage(window, message, wParam);
        SendMessageToDescendants(window, message, wParam);
    }
}
