// The thumbnails of a browser: a grid of equal cells that scrolls. The browser window owns the selection and the focus;
// the core loads the previews of the items that have a cell, and only of those.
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

    bool SetFolder(KpxFolder newFolder); // null: shows nothing
    void Reset();
    void Relayout() { LayoutCells(Previews::All); }
    void RequestMissingPreviews(bool on); // off while the item list is shown

    bool BeginRename(KpxItem item); // false: there is no name to change
    bool IsEditingLabel() const { return rename != nullptr; }

    bool EnsureVisible(KpxItem item); // true: it has scrolled
    int GetPosition() const { return scrollPosition; }
    void SetPosition(int position) { ScrollTo(position, Previews::All); }
    void QueueRepaint(KpxItem item);
    void FlushRepaints();
    void RepaintItem(KpxItem item);
    void OnItemUpdated(KpxItem item); // its preview has come, or what its marks tell
    void RemoveItem(KpxItem item);    // it still answers

    const CFlagList<ThumbnailCell>& GetCells() const { return cells; }
    const ThumbnailGrid& GetGrid() const { return grid; }

protected:
    const MessageMap& GetMessageMap() const override;
    bool PreCreateWindow(CREATESTRUCT& create) override;
    bool PreTranslateMessage(MSG& message) override;
    Answer OnNotify(NMHDR& notice) override;

private:
    enum class Previews {
        Kept, // nothing is loaded while the user scrolls
        All,
        Anew, // those that are there are of the wrong size
    };
    void LayoutCells(Previews previews);
    void UpdateScrollBar();
    void renewToolTips();
    std::vector<KpxItem> dropCells();

    // ---- scrolling
    void ScrollTo(int position, Previews previews);
    void keepPlace(const ThumbnailGrid& old, bool focusWasShown);
    int indexOf(KpxItem item) const; // -1: it isn't in the folder
    void OnSize();
    void OnVScroll(int code);
    void OnMouseWheel(UINT keys, int delta);
    enum Timer : uintptr_t { WheelTimer = 1, TypingTimer, RenameTimer };
    void OnTimer(uintptr_t id);

    // ---- painting
    struct Frames;
    void OnPaint();
    void PaintCells(HDC dc);
    void DrawCell(HDC dc, const ThumbnailCell& cell);
    void drawReason(HDC dc) const;
    void drawPicture(HDC dc, const RECT& place, const KpxItemInfo& info) const;
    void OnSkinChanged();

    // ---- input
    struct Press { // of a mouse button, until it is released or drags something away
        int button = 0;
        ThumbnailCell cell; // no item: beside the cells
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
    bool askForName(const std::string& name, const std::string& path, bool isFile); // where names aren't shown
    void trackMenu(POINT point);
    void begin(int button, POINT point);
    Press release();

    BrowserViewOwner* owner = nullptr;
    KpxContext context = nullptr;
    KpxFolder folder = nullptr;

    std::unique_ptr<CellLayout> layout;
    std::unique_ptr<Frames> frames; // drawn when they are needed
    ThumbnailGrid grid;
    CFlagList<ThumbnailCell> cells; // in the folder's order
    std::vector<KpxItem> repaints;
    bool requestsPreviews = true, isPainting = false, isScrolling = false;

    int scrollPosition = 0, wheelRest = 0;
    int topItem = 0; // its index when the user scrolled last

    Press press;
    std::unique_ptr<CInPlaceEdit> rename; // while a name is changed
    KpxItem renamed = nullptr;            // whose name that is
    std::string typed;                    // of the name that is looked for
    CToolTipCtrl toolTip;

    // ---- kpx_prv_list_drops.cpp
    class DropTarget;
    void takeDrops();
    void showGap(const RECT& line); // between two cells; empty: nowhere
    void OnDestroy();
    Holder<CDropTargetBase> dropTarget;
    RECT gap;
};
