// Slide shows of what a browser shows.
#include "KPX5Res_browser_ids.h"
#include "KPX5Res_slide_show_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/slide_collection.h"
#include "platform/classes/wait_cursor.h"

namespace {
// A film in the viewer waits for the end of the show.
class ViewerRest {
public:
    explicit ViewerRest(CAppContext& context)
        : context(context)
        , wasPlaying(context.GetViewer() && context.GetViewer()->IsPlaying()) {
        if (wasPlaying) context.GetViewer()->Pause();
    }
    ~ViewerRest() {
        if (wasPlaying && context.GetViewer()) context.GetViewer()->Play();
    }
    ViewerRest(const ViewerRest&) = delete;
    ViewerRest& operator=(const ViewerRest&) = delete;

private:
    CAppContext& context;
    const bool wasPlaying;
};

void focusSlide(CBrowserWnd& browser, const std::string& path, bool select) {
    const KpxFolder folder = browser.GetFolder();
    KpxItemInfo info;
    for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));) {
        if (!KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) || info.targetPath != path) continue;
        browser.SetFocusItem(item,
                             MoveFocus | (select ? ClearSelection | SelectFocused | ReportSelection : KeepSelection));
        return;
    }
}

void showSlides(CBrowserWnd& browser) {
    SlideShowSettings settings = LoadSlideShowSettings();
    SlideList slides;
    {
        const CWaitCursor busy;
        CollectSlides(browser.GetFolder(), browser, settings, slides);
    }
    if (slides.empty()) {
        if (settings.scope == SlideScope::Selected) AppMessageBoxId(browser, KPX5Res_ids::NoSlidesSelected);
        return;
    }
    const HWND window = browser;
    std::string shownLast;
    {
        const ModalScope modal(window);
        const ViewerRest rest(browser.GetContext());
        shownLast = GetSlideShow()(browser.GetContext(), slides, settings.show);
    }
    if (!IsWindow(window) || shownLast.empty()) return; // the program may have been closed meanwhile
    focusSlide(browser, shownLast, settings.scope == SlideScope::Folder);
}

const CommandFamily<CBrowserWnd> slideShowCommands{
    {.id = KPX5Res_ids::ShowSlides,
     .run = showSlides,
     .canRun = [](CBrowserWnd&) { return GetSlideShow() != nullptr; }},
};
} // namespace
