// The browser pane: shows the items of one folder, as thumbnails or as a list, and follows all changes on the disk.
// Both views always have the same items, selection and focus.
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

// Each part names the file with its functions.
class CBrowserWnd : public CFrameWnd, public BrowserPane, public BrowserViewOwner {
public:
    CBrowserWnd();
    ~CBrowserWnd() override;
    bool Attach(KpxContext core, CAppContext& newContext); // to be called once, after the window was created

    // ---- the folder: browser_folder.cpp. If a function can't open the new one, it returns false, and the current one
    // stays.

    KpxFolder GetFolder() const override { return folder; }
    std::string GetFolderPath() const override;
    std::string GetFolderDisplayName() const override;
    std::optional<ItemIdList> GetFolderPidl() const { return KpxFolderGetITEMIDLIST(folder, nullptr); }
    bool OpenPath(const std::string& path, const std::string& focusName, bool report) override;
    bool OpenPidl(const ItemIdList& place, const std::string& focusName, bool report);
    bool OpenDuplicate(KpxFolder other, const std::string& focusName, bool report) override;
    bool GoUp(bool queryOnly = false);
    void GoBack(int steps = 0); // 0: the last folder. Restores selection, focus and scroll position
    void GoForward(int steps = 0);
    CHistoryList& GetHistory() { return history; }
    void ShowChanges(); // rescans the folder immediately
    // Shown in the middle of the view while the folder has no visible items.
    void ShowWhereEmpty(const std::string& text);
    std::string WhyEmpty() const; // the usual text for that

    // ---- what is selected after commands and other steps: browser_folder.cpp

    void SelectAll() override;
    void SelectWhatComes(const std::function<void()>& work) override;
    void SelectFiles(const std::vector<std::string>& paths) override;
    // To be called after a command has moved or deleted files. Selects those that are still in this folder under new
    // names; if there are none, selects the item that has the focus now, so that the user can continue with the
    // keyboard.
    void SelectAfterMove(const std::vector<MovedFile>& moved = {});
    bool FocusFile(const std::string& path) override;
    void FollowEditor(const std::string& opened, const std::string& shownLast) override;
    void TakeKeys() { SetFocus(*this); } // after a command has selected items, so that the next key applies to them

    // ---- its items: browser_items.cpp

    bool OpenItem(KpxItem item, const OpenWay& way) override;
    bool FocusPicture(PictureStep step) override;
    void SelectShown(bool alone) override;
    // KpxProperties or another verb; applied to the selection or, if that is empty, to the folder.
    bool InvokeVerb(int verb);
    void BeginRename(); // renames the focused item or, if there is none, the first selected one
    bool RenameFocused(const std::string& name) override;
    void StartDrag(uint32_t* mark) override;
    void TrackItemMenu(POINT point) override;                // browser_menus.cpp
    std::string GetItemTipText(KpxItem item) const override; // item_tip_text.cpp
    void PrintFolder() override;                             // hand_over_commands.cpp

    // ---- how they are shown, and how that is stored: browser_view_state.cpp

    void SetListMode(int mode);
    int GetListMode() const { return listMode; }
    void SetSortOrder(int order) override;
    int GetSortOrder() const override { return sortOrder; }
    void SetShowFilenames(bool on);
    bool AreFilenamesShown() const { return showFilenames; }
    void SetFormatFilter(int kindMask, const std::string& extensions); // extensions: "" for all
    KpxAdvFilter LimitToFormats(KpxAdvFilter filter) const;            // adds the current format filter
    void SetFilter(const SearchQuestion& question);
    const SearchQuestion& GetFilter() const { return filter; }
    void CopyViewFrom(BrowserPane* other, KpxFolder folder) override;
    void SaveState(const std::string& section) override;
    void LoadState(const std::string& section) override;

    // ---- the window and its parts: browser_wnd.cpp

    CAppContext& GetContext() const override { return *context; }
    HWND PaneWindow() const override { return *this; }
    void ActivateBrowser() override { context->SetActiveBrowser(this, folder); }
    void ShowFocusInViewer() override { ReportFocus(); }
    bool IsEditingLabel() const override;
    bool IsShortcut(const MSG& message) const override { return shortcuts.Has(message); }
    void ShowStatus(const std::string& text) { statusBar.SetPaneText(0, text); }
    bool IsSearching() const override { return search.IsRunning(); }
    BrowserSearch& GetSearch() { return search; }
    const CKpxPrvListCtrl& GetThumbnails() const { return thumbnails; }
    CKpxItemListCtrl& GetItemList() { return itemList; }
    CAudioPlayer audioNote; // plays the audio note of a picture

protected:
    const MessageMap& GetMessageMap() const override;
    bool PreCreateWindow(CREATESTRUCT& create) override;
    bool PreTranslateMessage(MSG& message) override;

    // ---- overridden functions of CItemSelection
    void QueueRepaint(KpxItem item) override { thumbnails.QueueRepaint(item); }
    void FlushRepaints() override { thumbnails.FlushRepaints(); }
    void PostSelectionChanged() override;
    void OnSelectionUpdated() override;
    void OnFocusMoved(KpxItem item) override;
    void ShowInViewer(KpxItem item) override;

private:
    // ---- browser_folder.cpp
    bool OpenDefaultFolder(bool report);
    bool Refresh();
    bool ShowFolder(KpxFolder newFolder, const std::string& focusName, bool report, bool force);
    void CloseFolder();
    void setTitle();
    void goTo(const ItemIdList* place);
    void rememberView();
    void restoreView(const FolderView& view);
    void showAwaitedView();
    void selectNames(const std::set<std::string>& names);
    static int32_t OnFolderNotify(void* user, KpxContext, int32_t code, uintptr_t first, uintptr_t second);
    void onItem(int32_t code, const KpxItemEvent& event);
    void RefreshViews();
    void OnFolderRead(WPARAM read);
    void OnLeaveMissingFolder();

    // ---- browser_items.cpp
    bool ShowFullScreen();
    void OnAskNameAgain(WPARAM refused);

    // ---- browser_view_state.cpp
    void OnContextChanged();
    void UpdateFormatFilter();
    void RebuildCellLayouts();
    bool takeStartPath();
    void OnInitialOpen();

    // ---- browser_wnd.cpp
    HWND shownView() const { return listMode == ThumbnailMode ? HWND(thumbnails) : HWND(itemList); }
    int OnCreate();
    void OnSize();
    void OnSetFocus() { SetFocus(shownView()); }
    void OnKeyDown(int key, LPARAM details) { SendMessage(shownView(), WM_KEYDOWN, WPARAM(key), details); }
    void OnTimer(uintptr_t) { search.OnTimer(); }
    void OnDestroy();
    void postOnce(UINT message, bool& isWaiting);
    void PostStatusUpdate() { postOnce(MSG_UPDATE_STATUS_BAR, statusWaits); }
    LRESULT OnUpdateStatusBar();
    LRESULT OnSelectionChanged();

    CAppContext* context = nullptr;
    const CShortcutTable shortcuts;
    CHistoryList history;
    KpxNotify notify = nullptr;

    CBrowserReBar rebar;
    CKpxPrvListCtrl thumbnails;
    CKpxItemListCtrl itemList;
    CStatusBarEx statusBar;

    int listMode = -1;
    int sortOrder = KpxSortNatural; // KpxSortKey; negative: descending
    int kindMask = KpxAllClasses;
    KpxExtFilter extensions;
    SearchQuestion filter;
    BrowserSearch search{*this};
    bool showFilenames = true;

    bool statusWaits = false, selectionWaits = false; // a message for the update has already been posted
    bool areViewsCurrent = false;                     // the views were updated after the last added or removed item
    KpxItem named = nullptr;                          // renamed here, so its successor is selected if nothing else is
    bool isBinding = false; // a folder is being opened; the views aren't notified of single items

    // View settings to be restored when the items of a network folder have been read.
    std::optional<FolderView> awaitedView;
    struct Start {
        std::optional<ItemIdList> folder;
        std::string focus;                  // a name
        std::vector<std::string> selection; // paths
    };
    Start start; // opened by OnInitialOpen()
};
