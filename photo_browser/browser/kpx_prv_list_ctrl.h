// The thumbnail view of a browser: a scrollable grid of equal cells. The browser window owns the selection and the
// focus. The browser core loads previews only for items with a cell, which are the visible ones.
#pragma once

#include <string>
#include <vector>

#include "interface/focus_controls.h"
#include "photo_browser/browser/browser_view_owner.h"
#include "photo_browser/browser/thumbnail_grid.h"
#include "photo_browser/files/drop_target.h"
#include "platform/classes/tool_tip_ctrl.h"

class CKpxPrvListCtrl : public CWnd {
public:
    CKpxPrvListCtrl();
    ~CKpxPrvListCtrl() override;

    bool Create(HWND parent);
    void Attach(BrowserViewOwner* newOwner, KpxContext newContext);
    void SetCellLayout(std::unique_ptr<CellLayout> newLayout); // null is ignored

    bool SetFolder(KpxFolder newFolder); // null removes all cells
    void Reset();
    void Relayout() { LayoutCells(Previews::All); }
    void RequestMissingPreviews(bool on); // off while the item list is shown

    bool BeginRename(KpxItem item); // returns false if the item can't be renamed
    bool IsEditingLabel() const { return rename != nullptr; }

    bool EnsureVisible(KpxItem item); // returns whether the view was scrolled
    int GetPosition() const { return scrollPosition; }
    void SetPosition(int position) { ScrollTo(position, Previews::All); }
    void QueueRepaint(KpxItem item);
    void FlushRepaints();
    void RepaintItem(KpxItem item);
    void OnItemUpdated(KpxItem item); // to be called when the item's preview or its marks were loaded
    void RemoveItem(KpxItem item);    // to be called while the item still exists

    const CFlagList<ThumbnailCell>& GetCells() const { return cells; }
    const ThumbnailGrid& GetGrid() const { return grid; }

protected:
    const MessageMap& GetMessageMap() const override;
    bool PreCreateWindow(CREATESTRUCT& create) override;
    bool PreTranslateMessage(MSG& message) override;
    Answer OnNotify(NMHDR& notice) override;

private:
    enum class Previews {
        Kept, // requests no previews, since the user is scrolling
        All,
        Anew, // reloads all previews, since their size has changed
    };
    void LayoutCells(Previews previews);
    void UpdateScrollBar();
    void renewToolTips();
    std::vector<KpxItem> dropCells();

    // ---- scrolling
    void ScrollTo(int position, Previews previews);
    void keepPlace(const ThumbnailGrid& old, bool focusWasShown);
    int indexOf(KpxItem item) const; // -1 if it isn't in the folder
    void OnSize();
    void OnVScroll(int code);
    void OnMouseWheel(UINT keys, int delta);
    enum Timer : uintptr_t { WheelTimer = 1, TypingTimer, RenameTimer, KeysTimer };
    void OnTimer(uintptr_t id);

    // ---- painting
    struct Frames;
    void OnPaint();
    void PaintCells(HDC dc);
    void DrawCell(HDC dc, const ThumbnailCell& cell);
    void drawReason(HDC dc) const;
    void drawPicture(HDC dc, const RECT& place, const KpxItemInfo& info) const;
    void OnSkinChanged();
    void OnIdle();

    // ---- input
    struct Press { // a pressed mouse button, until it is released or a drag begins
        int button = 0;
        UINT keys = 0; // held when the button was pressed
        POINT point;
        ThumbnailCell cell; // without an item if no cell was hit
        bool wasSelected = false, hadFocus = false;
    };
    const ThumbnailCell* cellAt(POINT point) const;
    void OnLButtonDown(UINT keys, POINT point);
    void OnLButtonUp(UINT keys, POINT point);
    void OnLButtonDblClk(UINT keys, POINT point);
    void OnRButtonDown(UINT keys, POINT point);
    Answer OnRButtonUp(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnContextMenu(HWND window, POINT point);
    Answer OnKeyDown(int key);
    KpxItem targetOf(int key) const;
    void OnChar(char32_t character);
    void OnSetFocus();
    Answer OnSetCursor();
    void OnRenameDone();
    bool askForName(const std::string& name, const std::string& path, bool isFile); // used if names aren't shown
    void trackMenu(POINT point);
    void begin(int button, UINT keys, POINT point);
    Press release();

    BrowserViewOwner* owner = nullptr;
    KpxContext context = nullptr;
    KpxFolder folder = nullptr;

    std::unique_ptr<CellLayout> layout;
    std::unique_ptr<Frames> frames; // created when they are needed
    ThumbnailGrid grid;
    CFlagList<ThumbnailCell> cells; // in the folder's order
    std::vector<KpxItem> repaints;
    bool requestsPreviews = true, isPainting = false, isScrolling = false;
    bool keysAreForFolder = false; // the user has gone to the folder tree

    int scrollPosition = 0, wheelRest = 0;
    int topItem = 0; // index of the first visible item when the user scrolled last

    Press press;
    KpxItem pressed = nullptr; // kept after the release, for a double click
    bool keysAreNew = true;    // the view has got the focus only a moment ago, maybe by the click that is being handled
    std::unique_ptr<CInPlaceEdit> rename; // exists while a name is being edited
    KpxItem renamed = nullptr;            // the item with that name
    std::string typed;                    // beginning of a name that the user is searching for
    CToolTipCtrl toolTip;

    // ---- kpx_prv_list_drops.cpp
    class DropTarget;
    void takeDrops();
    void showGap(const RECT& line); // marks the position between two cells; an empty rectangle removes the mark
    void OnDestroy();
    Holder<CDropTargetBase> dropTarget;
    RECT gap;
};
