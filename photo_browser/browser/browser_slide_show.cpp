// How a browser starts a slide show of what it shows.
#include "KPX5Res_slide_show_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/slide_collection.h"
#include "platform/classes/cmd_ui.h"
#include "platform/classes/wait_cursor.h"

namespace {
// A film in the viewer waits for the end of the show.
class ViewerRest {
public:
    // A missing viewer counts as not playing, so nothing is paused and nothing will be resumed.
    explicit ViewerRest(CAppContext& context)
        : context(context)
        , wasPlaying(context.GetViewer() && context.GetViewer()->IsPlaying()) {
        if (wasPlaying) context.GetViewer()->Pause();
    }
    ~ViewerRest() {
        // Asks for the viewer again instead of keeping a pointer, because it may have gone during
        // the show. A film that was already paused stays so.
        if (wasPlaying && context.GetViewer()) context.GetViewer()->Play();
    }
    ViewerRest(const ViewerRest&) = delete;
    ViewerRest& operator=(const ViewerRest&) = delete;

private:
    CAppContext& context;
    const bool wasPlaying;
};
} // namespace

void CBrowserWnd::OnUpdateShowSlides(CCmdUI& ui) { ui.Enable(GetSlideShow() != nullptr); }

void CBrowserWnd::OnShowSlides() {
    SlideShowSettings settings = LoadSlideShowSettings();
    SlideList slides;
    {
        // The block ends the busy pointer before a message can appear.
        const CWaitCursor busy;
        CollectSlides(folder, *this, settings, slides);
    }
    if (slides.empty()) {
        if (settings.scope == SlideScope::Selected) AppMessageBoxId(*this, KPX5Res_ids::NoSlidesSelected);
        return;
    }
    // Copied because the browser may be destroyed during the show. Afterwards only local variables
    // are used until IsWindow has confirmed that the window still exists.
    const HWND window = *this;
    std::string shownLast;
    {
        // Declared before `rest`, so the film resumes while the modal state still holds.
        const ModalScope modal(window);
        const ViewerRest rest(*context);
        shownLast = GetSlideShow()(*context, slides, settings.show);
    }
    if (!IsWindow(window) || shownLast.empty()) return; // the program may have been closed meanwhile
    focusSlide(shownLast, settings.scope == SlideScope::Folder);
}

void CBrowserWnd::focusSlide(const std::string& path, bool select) {
    KpxItemInfo info;
    for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));) {
        // Compares the target's path, so a link in the list is found by the file it leads to.
        // Icons are skipped since only the path is needed.
        if (!KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) || info.targetPath != path) continue;
        SetFocusItem(item, MoveFocus | (select ? ClearSelection | SelectFocused | ReportSelection : KeepSelection));
        return;
    }
}
