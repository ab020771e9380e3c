// The browser pane: a folder's items as thumbnails or as a list, with a command bar above and a status bar below. It
// binds the folder, owns the selection, and hands every change on to both views.
#pragma once

#include <optional>
#include <set>

#include "interface/audio_player.h"
#include "interface/own_messages.h"
#include "interface/status_bar_ex.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/history_list.h"
#include "photo_browser/base/shortcut_table.h"
#include "photo_browser/browser/browser_search.h"
#include "photo_browser/browser/kpx_item_list_ctrl.h"
#include "photo_browser/browser/kpx_prv_list_ctrl.h"
#include "photo_browser/widgets/browser_rebar.h"
#include "platform/classes/frame_wnd.h"
#include "platform/shell/file_operation.h"

enum ListMode : int { IconMode = 0, SmallIconMode, PlainListMode, ReportMode, ThumbnailMode };

class CBrowserWnd : public CFrameWnd, public BrowserPane, public BrowserViewOwner {
public:
    CBrowserWnd();
    ~CBrowserWnd() override;
    bool Attach(KpxContext core, CAppContext& newContext); // once, when the window is there

    // ---- the folder; false: it couldn't be opened, and the old one stays

    KpxFolder GetFolder() const override { return folder; }
    std::string GetFolderPath() const override;
    std::string GetFolderDisplayName() const override;
    std::optional<ItemIdList> GetFolderPidl() const { return KpxFolderGetITEMIDLIST(folder, nullptr); }
    bool OpenPath(const std::string& path, const std::string& focusName, bool report) override;
    bool OpenPidl(const ItemIdList& place, const std::string& focusName, bool report);
    bool OpenDuplicate(KpxFolder other, const std::string& focusName, bool report) override;
    bool OpenDefaultFolder(bool report);
    bool GoUp(bool queryOnly = false);
    bool Refresh();
    void ShowChanges(); // at once, instead of with the next look at the disk
    void SelectWhatComes(const std::function<void()>& work) override;
    bool FocusFile(const std::string& path) override;
    void SelectFiles(const std::vector<std::string>& paths) override;
    // After a command has taken files away, so that keys go on at once: selects those that are still here under new
    // names, or else what has the focus now.
    void SelectAfterMove(const std::vector<MovedFile>& moved = {});
    void TakeKeys() { SetFocus(*this); } // where a command has selected something, the next key is meant for that
    void ShowFocusInViewer() override { ReportFocus(); }
    bool FocusPicture(PictureStep step) override;
    const CHistoryList& GetHistory() const { return history; }
    void GoBack(int steps = 0); // 0: the last one. The folder looks as it was left
    void GoForward(int steps = 0);

    // ---- how it is shown

    void SetListMode(int mode);
    int GetListMode() const { return listMode; }
    void SetSortOrder(int order) override;
    int GetSortOrder() const override { return sortOrder; }
    void SetShowFilenames(bool on);
    bool AreFilenamesShown() const { return showFilenames; }
    void SetCellStyle(int style);
    void SetFormatFilter(int kindMask, const std::string& extensions); // "": all of them
    KpxAdvFilter LimitToFormats(KpxAdvFilter filter) const;            // to those that the browser shows
    void SetFilter(const SearchQuestion& question);
    const SearchQuestion& GetFilter() const { return filter; }
    void CopyViewFrom(BrowserPane* other, KpxFolder folder) override;

    // ---- what views, panes and commands ask

    CAppContext& GetContext() const override { return *context; }
    HWND PaneWindow() const override { return *this; }
    void SaveState(const std::string& section) override;
    void LoadState(const std::string& section) override;
    bool IsEditingLabel() const override;
    void PrintFolder() override;
    bool OpenItem(KpxItem item, const OpenWay& way) override;
    void TrackItemMenu(POINT point) override;
    bool InvokeVerb(int verb); // KpxProperties and others, on what is selected, or else the folder
    void StartDrag(uint32_t* mark) override;
    void BeginRename(); // of the item that has the focus, or else the first that is selected
    bool RenameFocused(const std::string& name) override;
    void ActivateBrowser() override { context->SetActiveBrowser(this, folder); }
    std::string GetItemTipText(KpxItem item) const override;
    bool IsSearching() const override { return search.IsRunning(); }
    BrowserSearch& GetSearch() { return search; }
    void ShowStatus(const std::string& text) { statusBar.SetPaneText(0, text); }
    void ShowWhereEmpty(const std::string& text); // in the middle, as long as there are no items

    const CKpxPrvListCtrl& GetThumbnails() const { return thumbnails; }
    CKpxItemListCtrl& GetItemList() { return itemList; }
    CAudioPlayer audioNote; // of a picture, while it is played

protected:
    const MessageMap& GetMessageMap() const override;
    bool PreCreateWindow(CREATESTRUCT& create) override;
    bool PreTranslateMessage(MSG& message) override;

    // ---- of the selection
    void QueueRepaint(KpxItem item) override { thumbnails.QueueRepaint(item); }
    void FlushRepaints() override { thumbnails.FlushRepaints(); }
    void PostSelectionChanged() override;
    void OnSelectionUpdated() override;
    void OnFocusMoved(KpxItem item) override;
    void ShowInViewer(KpxItem item) override;

private:
    bool ShowFolder(KpxFolder newFolder, const std::string& focusName, bool report, bool force);
    void CloseFolder();
    void setTitle();
    std::string whyEmpty() const;
    HWND shownView() const { return listMode == ThumbnailMode ? HWND(thumbnails) : HWND(itemList); }
    bool ShowFullScreen();

    static int32_t OnFolderNotify(void* user, KpxContext, int32_t code, uintptr_t first, uintptr_t second);
    void onItem(int32_t code, const KpxItemEvent& event);
    void RefreshViews();

    int OnCreate();
    void OnSize();
    void OnSetFocus() { SetFocus(shownView()); }
    void OnKeyDown(int key, LPARAM details) { SendMessage(shownView(), WM_KEYDOWN, WPARAM(key), details); }
    void OnDestroy();
    void postOnce(UINT message, bool& isWaiting);
    void PostStatusUpdate() { postOnce(MSG_UPDATE_STATUS_BAR, statusWaits); }
    LRESULT OnUpdateStatusBar();
    LRESULT OnSelectionChanged();
    void OnContextChanged();
    void UpdateFormatFilter();
    void RebuildCellLayouts();
    bool takeStartPath();
    void OnInitialOpen();
    void OnLeaveMissingFolder();
    void OnFolderRead();
    void OnTimer(uintptr_t) { search.OnTimer(); }

    void goTo(const ItemIdList* place);
    void rememberView();
    void selectNames(const std::set<std::string>& names);
    void restoreView(const FolderView& view);
    int trackHistory(HWND button, bool back);
    int trackMenu(HWND button, UINT menuId);
    int trackFavorites(HWND button);
    int runFromMenu(HMENU menu, HWND button); // the command that is chosen

    CAppContext* context = nullptr;
    const CShortcutTable shortcuts;
    CHistoryList history;
    KpxNotify notify = nullptr;

    CBrowserReBar rebar;
    CKpxPrvListCtrl thumbnails;
    CKpxItemListCtrl itemList;
    CStatusBarEx statusBar;

    int listMode = -1;
    int sortOrder = KpxSortName; // negative: downwards
    int kindMask = KpxAllClasses;
    KpxExtFilter extensions;
    SearchQuestion filter;
    BrowserSearch search{*this};
    int cellStyle = 0;
    bool showFilenames = true;

    bool statusWaits = false, selectionWaits = false; // messages to itself
    bool refreshPending = false;                      // the views have been brought up to date since the last change
    bool isBinding = false;                           // the views wait until all items are there

    std::optional<FolderView> awaitedView; // of a far folder, until its items are there
    std::optional<ItemIdList> startFolder; // for OnInitialOpen()
    std::string startFocus;
    std::vector<std::string> startSelection;
    bool skipInitialOpen = false;
};
