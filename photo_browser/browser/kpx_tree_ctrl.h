// The folder tree. Choosing a folder shows it in the active browser, and the tree selects what the browser shows.
// Commands work on the item whose menu is open or that something is dragged over, else on the selected one.
#pragma once

#include "photo_browser/base/app_context.h"
#include "photo_browser/base/shortcut_table.h"
#include "photo_browser/browser/folder_branches.h"
#include "photo_browser/files/drop_target.h"

class CKpxTreeCtrl : public CTreeCtrl, public TreePane {
public:
    CKpxTreeCtrl();
    ~CKpxTreeCtrl() override;
    bool Attach(KpxContext core, CAppContext& appContext);

    HTREEITEM FindItemByPath(const std::string& path);
    std::string GetSelectedPath() const; // "" for the root and places without one

    // ---- for commands
    HTREEITEM GetCommandItem() const;
    std::string GetPath(HTREEITEM item) const;
    FolderBranches::Place GetPlace(HTREEITEM item) const { return branches.GetPlace(item); }
    CAppContext& GetContext() const { return *context; }
    bool CanRename(HTREEITEM item) const;
    void BeginRename(HTREEITEM item);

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
    void OnSelChanged(NMTREEVIEW& notice);
    LRESULT OnBeginLabelEdit(NMTVDISPINFO& notice);
    LRESULT OnEndLabelEdit(NMTVDISPINFO& notice);
    void OnContextMenu(HWND, POINT point);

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
    int silent = 0; // counted: selecting tells nobody
    bool isGettingFocus = false;
    bool keepsSelection = false; // the folder that is being renamed isn't the one that is shown
};
