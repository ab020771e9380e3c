// The folder tree. Selecting a folder shows it in the active browser; when the browser shows another folder, the tree
// selects that. Commands apply to the item with an open menu or below a drag and, if there is none, to the selected
// one.
#pragma once

#include "photo_browser/base/app_context.h"
#include "photo_browser/base/former_keys.h"
#include "photo_browser/base/shortcut_table.h"
#include "photo_browser/browser/folder_branches.h"
#include "photo_browser/files/drop_target.h"

class CKpxTreeCtrl : public CTreeCtrl, public TreePane {
public:
    CKpxTreeCtrl();
    ~CKpxTreeCtrl() override;
    bool Attach(KpxContext core, CAppContext& appContext);

    HTREEITEM FindItemByPath(const std::string& path);
    std::string GetSelectedPath() const; // "" for the root and places without a path

    // ---- functions for commands
    HTREEITEM GetCommandItem() const;
    std::string GetPath(HTREEITEM item) const;
    FolderBranches::Place GetPlace(HTREEITEM item) const { return branches.GetPlace(item); }
    CAppContext& GetContext() const { return *context; }
    bool CanRename(HTREEITEM item) const;
    void BeginRename(HTREEITEM item);
    bool GiveKeysToBrowser(); // false if there is none, if it can't take them, or if the user is in another window

    // ---- TreePane
    HWND PaneWindow() const override { return *this; }
    void SaveState(const std::string& section) override;
    void LoadState(const std::string& section) override;
    bool SelectFolder(KpxFolder folder, bool tell) override;
    bool IsEditingLabel() const override { return GetEditControl(); }
    int GetNavigatorMode() const override { return mode; }
    bool SetNavigatorMode(int newMode) override;

protected:
    const MessageMap& GetMessageMap() const override;
    bool PreCreateWindow(CREATESTRUCT& create) override;
    bool PreTranslateMessage(MSG& message) override;

private:
    void OnDestroy();
    void OnNcCalcSize(NCCALCSIZE_PARAMS& sizes);
    void OnNcPaint();
    void OnSkinChanged();
    void OnSetFocus();
    void OnContextChanged();
    LRESULT OnItemExpanding(NMTREEVIEW& notice);
    void OnDeleteItem(NMTREEVIEW& notice);
    LRESULT OnSelChanging() { return isGettingFocus; }
    void OnClick() { keysAreForPictures = false; }
    void OnSelChanged(NMTREEVIEW& notice);
    LRESULT OnBeginLabelEdit(NMTVDISPINFO& notice);
    LRESULT OnEndLabelEdit(NMTVDISPINFO& notice);
    void OnButtonDown(UINT, POINT point);
    void returnKeys();
    bool passToBrowser(MSG& message);
    void OnContextMenu(HWND, POINT point);

    std::string topFolder(bool check) const; // "" if the tree has all folders or none
    KpxTreeItem createRoot() const;
    void expandFirst();

    // ---- tree_drops.cpp
    class DropTarget;
    bool takeDrops();
    void OnBeginDrag(NMTREEVIEW& notice);
    Holder<CDropTargetBase> dropTarget;

    KpxContext core = nullptr;
    CAppContext* context = nullptr;
    FolderBranches branches{*this};
    const CShortcutTable shortcuts;
    int mode = NoFolders;
    int silent = 0; // counted; while it isn't 0, the browser isn't notified of a selection
    bool isGettingFocus = false;
    std::optional<FormerKeys> keysBeforeClick;
    // A folder is being renamed that the browser doesn't show, so it mustn't be selected afterwards.
    bool keepsSelection = false;
};
