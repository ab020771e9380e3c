// The items of a browser as icons, as a list or with columns. The browser window owns the selection and the focus; the
// list shows them and tells it what the user does.
#pragma once

#include "interface/flat_header_ctrl.h"
#include "photo_browser/browser/browser_view_owner.h"
#include "photo_browser/browser/cell_layout.h"
#include "photo_browser/browser/file_facts.h"
#include "photo_browser/browser/item_list_columns.h"
#include "photo_browser/browser/picture_tip_wnd.h"
#include "photo_browser/files/drop_target.h"

enum class ItemListStyle { Icons = 0, Report = 1, SmallIcons = 2, List = 3 };

class CKpxItemListCtrl : public CListCtrl {
public:
    CKpxItemListCtrl();
    ~CKpxItemListCtrl() override;
    bool Attach(BrowserViewOwner* newOwner, KpxContext newContext);

    bool SetFolder(KpxFolder newFolder); // null: shows nothing
    void Clear();
    void Fill();
    void SetActive(bool on); // while it isn't, filling waits
    void SetListStyle(ItemListStyle style);

    void AddItem(KpxItem item);
    void RemoveItem(KpxItem item); // the item still answers
    void UpdateItem(KpxItem item);
    void RefreshAfterChange(); // the folder has told changes of its list
    bool EnsureVisible(KpxItem item);
    int GetPosition() const { return int(SendMessage(*this, LVM_GETTOPINDEX)); } // of the first row in sight
    void SetPosition(int row);
    void SyncSelection();
    void SyncFocus(KpxItem item);

    void SetCellLayout(std::unique_ptr<CellLayout> layout); // of the picture tip
    void SetRowColouring(bool on);
    void SetSortMark(int order); // KpxSortKey, negative: downwards
    bool BeginRename(KpxItem item);
    bool IsEditingLabel() const;

    void SaveColumns(const std::string& section);
    void LoadColumns(const std::string& section);
    void ResetColumns();

protected:
    const MessageMap& GetMessageMap() const override;
    bool PreCreateWindow(CREATESTRUCT& create) override;

private:
    class OwnChange;

    // ---- kpx_item_list_ctrl.cpp
    void OnDestroy();
    void takeImages(); // again after a change of the skin: signs have its colours
    void OnItemChanged(NMLISTVIEW& notice);
    int find(KpxItem item) const; // -1: not listed
    KpxItem itemAt(int index) const { return KpxItem(GetItemData(index)); }
    bool isReport() const;
    LVITEM describe(int index, KpxItem item) const;
    void askAnew();

    // ---- item_list_rows.cpp
    void OnGetDispInfo(NMLVDISPINFO& notice);
    LRESULT OnCustomDraw(NMLVCUSTOMDRAW& draw);
    void setText(int index, int column, const std::string& text);
    void setFacts(const FileQuestion& question, const FileFacts& facts);

    // ---- item_list_input.cpp
    Answer OnMouseMove(UINT keys, POINT point);
    Answer OnMouseWheel();
    Answer OnSetFocus();
    Answer OnSetCursor(HWND window);
    Answer OnToolTip(NMHDR& notice);
    void OnDoubleClick(NMLISTVIEW& notice);
    void OnBeginDrag();
    void OnColumnClick(NMLISTVIEW& notice);
    LRESULT OnBeginLabelEdit(NMLVDISPINFO& notice);
    LRESULT OnEndLabelEdit(NMLVDISPINFO& notice);
    void OnContextMenu(HWND, POINT point);
    void trackColumnMenu(POINT point);

    // ---- item_list_drops.cpp
    class DropTarget;
    bool takeDrops();
    Holder<CDropTargetBase> dropTarget;

    BrowserViewOwner* owner = nullptr;
    KpxContext context = nullptr;
    KpxFolder folder = nullptr;
    CPictureTipWnd tip;
    CFlatHeaderCtrl header;
    ItemListColumns columns{*this, header};
    CFileFactsReader facts;
    int changing = 0;       // counted: changes of the list's own, which the browser must not take for the user's
    bool isTelling = false; // the browser hears of a change, so the list has it already
    bool isActive = false, needsFill = false;
    bool coloursRows = true;
    KpxItem renamed = nullptr; // as long as its name is edited
    bool beginsRename = false;
};
