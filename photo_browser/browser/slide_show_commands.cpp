// The command that starts a slide show of the browser's files.
#include "KPX5Res_browser_ids.h"
#include "KPX5Res_slide_show_ids.h"
#include "interface/modal_state.h"
#include "interface/progress_wnd.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/kpx_tree_ctrl.h"
#include "photo_browser/browser/slide_collection.h"
#include "photo_browser/shell/slide_show_dialog.h"
#include "platform/base/time.h"
#include "platform/classes/wait_cursor.h"

namespace {
// Pauses a film in the viewer during the slide show.
class ViewerRest {
public:
    // Remembers whether the film was playing, so that one the user had paused stays paused
    // afterwards.
    explicit ViewerRest(CAppContext& context)
        : context(context)
        , wasPlaying(context.GetViewer() && context.GetViewer()->IsPlaying()) {
        if (wasPlaying) context.GetViewer()->Pause();
    }
    ~ViewerRest() {
        // Asks for the viewer again, since it may have been closed in the meantime.
        if (wasPlaying && context.GetViewer()) context.GetViewer()->Play();
    }
    ViewerRest(const ViewerRest&) = delete;
    ViewerRest& operator=(const ViewerRest&) = delete;

private:
    CAppContext& context;
    const bool wasPlaying;
};

// Pictures of folders inside aren't listed. After one of these, Delete mustn't take what was selected before.
void focusSlide(CBrowserWnd& browser, const std::string& path, bool select) {
    // Null if the list doesn't contain the file.
    const KpxItem item = browser.FindItemOf(path);
    // If the selected files were shown, the selection is kept and only the focus moves. Otherwise
    // the last slide becomes the only selected item.
    const uint32_t selection = select ? ClearSelection | SelectFocused : KeepSelection;
    if (item)
        browser.SetFocusItem(item, MoveFocus | ReportSelection | selection);
    else if (select)
        browser.DeselectAll();
}

// If collecting the files takes longer, shows their number and lets the user cancel.
class CollectingProgress {
public:
    CollectingProgress(HWND owner, const SlideList& slides)
        : owner(owner)
        , slides(slides) {}

    // Called after each item, so it mostly returns at once. The window is first considered after
    // 1000 ms and then updated at most every 100 ms; a collection that takes half a second never
    // opens it.
    bool goOn() {
        const uint64_t now = GetTickCount64();
        if (now < nextLook) return true;
        nextLook = now + betweenLooks;
        // The window doesn't exist before the first look.
        if (!IsWindow(window)) window.Create(owner, GetAppText(KPX5Res_ids::CollectingSlides), 0);
        window.SetStatusText(GetAppText(KPX5Res_ids::SlidesFound) + " " + std::to_string(slides.size()));
        return window.Continue();
    }

private:
    static constexpr int cancelId = 25038;
    static constexpr uint64_t patience = 1000, betweenLooks = 100; // milliseconds
    const HWND owner;
    // The list that is being filled, so its size is the current count.
    const SlideList& slides;
    uint64_t nextLook = GetTickCount64() + patience;
    CProgressWnd window{{"WND_KPXSLIDESHOWPROGRESS", cancelId, 0, GetAppText(KPX5Res_ids::StopCollecting)}};
};

bool collect(CBrowserWnd& browser, SlideShowSettings& settings, SlideList& slides) {
    const CWaitCursor busy;
    CollectingProgress progress(browser, slides);
    const auto collectFrom = [&](KpxFolder folder) {
        return CollectSlides(folder, browser, settings, slides, [&progress] { return progress.goOn(); });
    };
    const KpxFolder shown = browser.GetFolder();
    const int kinds = KpxFolderGetFilter(shown);
    // Without subfolders, or if the list shows folders anyway, its own folder will do.
    if (!settings.Takes(SlideScope::SubFolders) || kinds & KpxFolders) return collectFrom(shown);
    // The list hides folders, so their pictures are found through a copy of it that has them.
    const KpxFolder withFolders = KpxFolderDuplicate(shown, true);
    KpxFolderAdvise(withFolders, nullptr);
    // Adds folders to the kinds already chosen, so the copy still leaves out the same files as the
    // list.
    KpxFolderSetFilter(withFolders, kinds | KpxFolders);
    // Follows the change of the filter, so that the scan takes in the folders.
    KpxFolderRescan(withFolders);
    const bool isComplete = collectFrom(withFolders);
    // The result is kept in a variable, since the copy must be closed whether or not the user
    // cancelled.
    KpxFolderClose(withFolders, false);
    return isComplete;
}

std::optional<SlideShowSettings> askForSettings(CBrowserWnd& browser) {
    // Ends when this function returns, so collecting starts without this modal state.
    const ModalScope modal(browser);
    CSlideshowDialog dialog(browser);
    return dialog.DoModal() == IDOK ? std::optional(dialog.settings) : std::nullopt;
}

// Selected folders don't count. With nothing else selected, the user is told to select files
// instead of being told that the kinds don't match.
bool isFileSelected(const CBrowserWnd& browser) {
    return browser.IsAnySelected([&](KpxItem item) {
        KpxItemInfo info;
        return KpxFolderGetItemInfo(browser.GetFolder(), item, &info, KpxSkipIcons) && info.kind == KpxItemInfo::file;
    });
}

void showSlides(CBrowserWnd& browser) {
    // Made before the dialog opens, while the focus is still where the user left it.
    const FormerKeys keys;
    std::optional<SlideShowSettings> settings = askForSettings(browser);
    SlideList slides;
    // Ends without a message, since in both cases the user has cancelled.
    if (!settings || !collect(browser, *settings, slides)) return;
    if (slides.empty()) {
        const bool wantsFiles = settings->Takes(SlideScope::Selected) && !isFileSelected(browser);
        AppMessageBoxId(browser, wantsFiles ? KPX5Res_ids::NoSlidesSelected : KPX5Res_ids::NoSlidesOfKinds);
        return;
    }
    // A copy of the handle, which can be checked after the slide show without touching a browser
    // that may be gone.
    const HWND window = browser;
    std::string shownLast;
    {
        const ModalScope modal(window);
        // Declared after the modal scope and therefore destroyed first: the film goes on before
        // the modal state ends.
        const ViewerRest rest(browser.GetContext());
        shownLast = GetSlideShow()(browser.GetContext(), slides, settings->GetParams());
    }
    if (!IsWindow(window)) return; // the program may have been closed during the slide show
    if (!shownLast.empty()) focusSlide(browser, shownLast, !settings->Takes(SlideScope::Selected));
    // Comes before the check of the tree, since it may be what gives the tree the focus.
    keys.Return();
    // The user has looked at pictures, so Delete mustn't take the folder.
    if (auto* const tree = objectOf<CKpxTreeCtrl>(GetFocus())) tree->GiveKeysToBrowser();
}

const CommandFamily<CBrowserWnd> slideShowCommands{
    {.id = KPX5Res_ids::ShowSlides,
     .run = showSlides,
     .canRun = [](CBrowserWnd&) { return GetSlideShow() != nullptr; }},
};
} // namespace
