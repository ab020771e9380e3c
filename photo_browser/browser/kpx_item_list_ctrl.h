// The item list of a browser: icons, a list or columns. The browser window owns the selection and the focus; the list
// shows them and reports user input.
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

    bool SetFolder(KpxFolder newFolder); // null removes all items
    void Clear();
    void Fill();
    void SetActive(bool on); // while it is inactive, filling is postponed
    void SetListStyle(ItemListStyle style);

    void AddItem(KpxItem item);
    void RemoveItem(KpxItem item); // to be called while the item still exists
    void UpdateItem(KpxItem item);
    void RefreshAfterChange(); // to be called when the folder's items were reordered
    bool EnsureVisible(KpxItem item);
    int GetPosition() const { return int(SendMessage(*this, LVM_GETTOPINDEX)); } // index of the first visible row
    void SetPosition(int row);
    void SyncSelection();
    void SyncFocus(KpxItem item);

    void SetCellLayout(std::unique_ptr<CellLayout> layout); // for the picture tip
    void SetRowColouring(bool on);
    void SetSortMark(int order); // order: KpxSortKey; negative: descending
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
    void takeImages(); // called again after a change of the skin, which affects the icons
    void OnItemChanged(NMLISTVIEW& notice);
    int find(KpxItem item) const; // -1 if it isn't in the list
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
    Answer hideTip();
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
    int changing = 0;       // counted; while it isn't 0, changes of items aren't reported to the browser as user input
    bool isTelling = false; // the browser is being notified of a change that the list already shows
    bool isActive = false, needsFill = false;
    bool coloursRows = true;
    KpxItem renamed = nullptr; // item whose name is being edited
    bool beginsRename = false;
};
