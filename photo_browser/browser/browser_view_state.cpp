// The view settings of a browser, and how they are stored.
#include <algorithm>

#include "browser_core/formats.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/browser/browser_commands.h"
#include "photo_browser/browser/browser_wnd.h"
#include "platform/base/file.h"
#include "platform/base/path.h"

namespace {
// Clearing the folder bit leaves every other bit of 255 set, so only folders disappear.
constexpr int allKinds = 255, allButFolders = allKinds & ~KpxFolders;
}

// The exchange stores the new mode and returns the old one. As listMode starts at -1, the first
// call does all the work, even for ThumbnailMode.
void CBrowserWnd::SetListMode(int mode) {
    if (mode == std::exchange(listMode, mode)) return;
    const bool showsThumbnails = mode == ThumbnailMode;
    // Indexed by the mode, from IconMode at 0 to ReportMode at 3. ThumbnailMode has no entry here,
    // so it must not be used as an index.
    constexpr ItemListStyle styles[] = {ItemListStyle::Icons, ItemListStyle::SmallIcons, ItemListStyle::List,
                                        ItemListStyle::Report};
    if (!showsThumbnails) itemList.SetListStyle(styles[mode]);
    thumbnails.RequestMissingPreviews(showsThumbnails);
    itemList.SetActive(!showsThumbnails);
    const HWND shown = showsThumbnails ? HWND(thumbnails) : HWND(itemList);
    const HWND hidden = showsThumbnails ? HWND(itemList) : HWND(thumbnails);
    const bool hadFocus = GetFocus() == hidden;
    ShowWindow(shown, SW_SHOW);
    // The focus moves after the new view is shown and before the old one is hidden, so it passes
    // directly between them.
    if (hadFocus) SetFocus(shown);
    ShowWindow(hidden, SW_HIDE);
    OnFocusMoved(GetFocusedItem()); // keeps the focused item visible
}

void CBrowserWnd::SetSortOrder(int order) {
    sortOrder = order; // the same order also sorts, since renamed and changed items have kept their positions
    itemList.SetSortMark(order);
    // Without a folder, only the field and the mark in the list change.
    if (!folder) return;
    KpxFolderSetSortOrder(folder, &sortOrder, 1);
    RefreshViews();
}

void CBrowserWnd::SetShowFilenames(bool on) {
    if (on != std::exchange(showFilenames, on)) RebuildCellLayouts();
}

void CBrowserWnd::RebuildCellLayouts() {
    thumbnails.SetCellLayout(CreateCellLayout(context->GetThumbSkin(), showFilenames));
    // The list gets false whatever showFilenames says; only the layout of the thumbnails depends
    // on that setting.
    itemList.SetCellLayout(CreateCellLayout(context->GetThumbSkin(), false));
}

void CBrowserWnd::SetFormatFilter(int newKinds, const std::string& newExtensions) {
    // Every change of the formats ends up here, so this comparison avoids a Refresh() when the
    // result is the same.
    if (newKinds == kindMask && newExtensions == extensions.extensions) return;
    kindMask = newKinds;
    extensions.extensions = newExtensions;
    Refresh();
}

KpxAdvFilter CBrowserWnd::LimitToFormats(KpxAdvFilter shown) const {
    shown.classMask = kindMask;
    // The filter points to the member and doesn't own a copy. It must not outlive this browser,
    // and a later SetFormatFilter() changes what it sees.
    shown.extensions = extensions.extensions.empty() ? nullptr : &extensions;
    return shown;
}

void CBrowserWnd::SetFilter(const SearchQuestion& question) {
    filter = question;
    Refresh();
}

// ---- preferences ----------------------------------------------------------------------------------------------------

void CBrowserWnd::OnContextChanged() {
    const uint32_t changes = context->GetChanges();
    if (changes & (ChangedCache | ChangedThumbSkin)) RebuildCellLayouts();
    if (changes & ChangedHilite) itemList.SetRowColouring(context->GetEnableHilite());
    if (changes & (ChangedAlbumsFolder | ChangedMyPicturesFolder | ChangedSearchResultsFolder))
        rebar.GetFolderCombo().Fill(this, context);
    if (changes & ChangedFormats) UpdateFormatFilter();
}

void CBrowserWnd::UpdateFormatFilter() {
    const std::unique_ptr<KpxExtFilter, decltype(&KpxFormatDeleteExtFilter)> filter(KpxFormatCreateExtFilter(),
                                                                                    KpxFormatDeleteExtFilter);
    // Formats are collected only if the setting is exactly 1; otherwise the filter is passed on as
    // it was created.
    if (context->GetDisplayAllFiles() == 1) {
        for (int i = 0; i < KpxFormatGetCount(); ++i)
            if (const char* name = KpxFormatGetInfo(i, nullptr); context->IsFormatShown(name))
                KpxFormatAddExtension(filter.get(), name);
    }
    SetFormatFilter(context->GetDisplayFolders() ? allKinds : allButFolders, filter->extensions);
}

// ---- settings -------------------------------------------------------------------------------------------------------

void CBrowserWnd::SaveState(const std::string& section) {
    itemList.SaveColumns(section);
    SettingsWriteInt(section, "ListMode", listMode);
    SettingsWriteDword(section, "ShowFilenames", showFilenames);
    SettingsWriteInt(section, "SortOrder", sortOrder);
    // Without an open folder nothing is written, so an earlier entry in the section remains.
    if (const auto place = folder ? GetFolderPidl() : std::nullopt) SettingsWritePidl(section, "PidlPath", &*place);
}

void CBrowserWnd::LoadState(const std::string& section) {
    itemList.LoadColumns(section);
    SetListMode(SettingsReadInt(section, "ListMode", ThumbnailMode, IconMode, ThumbnailMode));
    SetShowFilenames(SettingsReadDword(section, "ShowFilenames", 1) != 0);
    const int order = SettingsReadInt(section, "SortOrder", KpxSortNatural, -KpxSortNatural, KpxSortNatural);
    // A value closer to zero than KpxSortName becomes ascending order by name. Any other keeps its
    // sign and thus its direction.
    SetSortOrder(std::abs(order) < KpxSortName ? int(KpxSortName) : order);
    start = {.folder = SettingsReadPidl(section, "PidlPath")};
    // Replaces the stored folder if a path was given; otherwise start stays as set above.
    // InitialOpen is needed in both cases, so the result doesn't matter.
    takeStartPath();
    PostMessage(*this, WM_COMMAND, InitialOpen);
}

// The first browser opens the path of the command line.
bool CBrowserWnd::takeStartPath() {
    const auto given = GetMainFrame() ? GetMainFrame()->TakeStartPath() : std::nullopt;
    if (!given) return false;
    // "/a/b.jpg" opens "/a" with the focus on "b.jpg", while "/a" opens without a name. A path
    // that doesn't exist is treated as a folder.
    const bool isFile = fileExists(given->path);
    const std::string folder = isFile ? path::parent(given->path) : given->path;
    start = {.folder = KpxFolderGetPIDLFromPath(folder.c_str(), *this),
             .focus = isFile ? path::fileName(given->path) : "",
             .selection = given->files};
    return true;
}

// Called after the window is visible, so that a slow disk doesn't delay that.
void CBrowserWnd::OnInitialOpen() {
    WaitUntilShown(*this);
    history.Clear();
    // Emptying start keeps a repeated InitialOpen from opening the same place again.
    const Start wanted = std::exchange(start, {});
    if (folder) { // was opened meanwhile
        if (const auto shown = GetFolderPidl()) history.Push(*shown);
        return;
    }
    if (!wanted.folder || !OpenPidl(*wanted.folder, wanted.focus, true)) OpenDefaultFolder(true);
    SelectFiles(wanted.selection);
}

void CBrowserWnd::CopyViewFrom(BrowserPane* other, KpxFolder wanted) {
    // Null if there is no other pane or it isn't a CBrowserWnd. Then thumbnails with names are
    // shown, and the sort order stays as it is.
    const auto* model = dynamic_cast<CBrowserWnd*>(other);
    itemList.ResetColumns();
    SetListMode(model ? model->listMode : int(ThumbnailMode));
    SetShowFilenames(!model || model->showFilenames);
    if (model) SetSortOrder(model->sortOrder);
    if (wanted && OpenDuplicate(wanted, {}, true)) return;
    if (!model && takeStartPath()) {
        PostMessage(*this, WM_COMMAND, InitialOpen);
        return;
    }
    const auto place = model ? model->GetFolderPidl() : std::nullopt;
    // A place exists only if model isn't null, so the test of its folder must come second.
    if (!place || !model->folder || !OpenPidl(*place, {}, true)) OpenDefaultFolder(true);
}
