// Which items of the shown folder are selected, and which one has the focus. Views only draw both and tell what the
// user does; the browser window is a selection itself and hears through the protected functions what must be shown.
//
// Items are handles: one that has gone meanwhile is ignored everywhere.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "photo_browser/browser/browser_item.h"

// What SetFocusItem() does: one of the first four, and any of the others.
enum FocusFlags : uint32_t {
    KeepSelection = 0,
    SelectFocused = 1,
    ToggleFocused = 2,
    SelectToFocused = 3,          // from the anchor, which is the item that was selected last
    ReportLater = 0x10000000,     // with ReportSelection: once for all that still wait
    ClearSelection = 0x20000000,  // first; with SelectToFocused only the range stays
    MoveFocus = 0x40000000,       // to the given item
    ReportSelection = 0x80000000, // the thumbnails that have changed are painted now
};

enum class PatternUse : int { Only = 0, Add = 1, Remove = 2, Keep = 3 }; // Keep: deselects all others

class CItemSelection {
public:
    virtual ~CItemSelection();

    // ---- what is selected

    bool IsSelected(KpxItem item) const;
    KpxItem GetFocusedItem() const { return focused; }                         // may be unselected
    KpxItem GetNewestSelected() const;                                         // the anchor of ranges; null: none
    KpxItem GetNextSelected(KpxItem after, KpxItemInfo* info = nullptr) const; // in the folder's order; null: first
    std::vector<KpxItem> GetSelection() const;                                 // in the folder's order
    KpxItem FindItemByDisplayName(const std::string& name) const;
    struct Counts {
        size_t items = 0, selected = 0;
        uint64_t selectedSize = 0;
    };
    Counts CountItems() const;

    // ---- what the user does in a view

    void ClickItem(KpxItem item, bool shift, bool control);                  // no item clears the selection
    void NavigateTo(KpxItem item, bool shift, bool control, bool selectKey); // no item: the focused one
    void TypeAhead(const std::string& pattern);
    void SetFocusItem(KpxItem item, uint32_t flags); // FocusFlags

    // ---- changes. Notify: the thumbnail view paints them at the end; the item list always follows.

    void SelectItem(KpxItem item, bool clear, bool notify);
    void DeselectItem(KpxItem item, bool notify);
    void ToggleItem(KpxItem item, bool notify);
    void DeselectAllExcept(KpxItem item, bool notify);
    void SelectRange(KpxItem item, bool clear, bool notify);
    void SelectAll();
    void DeselectAll() { DeselectAllExcept(nullptr, true); }
    void InvertSelection();
    void SelectByPattern(PatternUse use, const std::string& pattern);

    // Counted: however much changes in between, it is shown once.
    void BeginUpdate() { ++updates; }
    void EndUpdate();

    // Counted: while something is dragged over a view, the viewer doesn't follow the focus.
    void LockFocusReport(bool lock) { focusLocks += lock ? 1 : -1; }
    void ReportFocus();

protected:
    void AddItem(KpxItem item);                  // gives it its record
    void RemoveItem(KpxItem item, bool isShown); // takes it away; shown: the focus goes to a neighbour
    void ForgetAll();                            // the folder is about to be closed

    virtual void QueueRepaint(KpxItem item) = 0; // its thumbnail looks different now
    virtual void FlushRepaints() = 0;            //
    virtual void PostSelectionChanged() = 0;     // the same, later and once
    virtual void OnSelectionUpdated() = 0;       // the outermost update has ended
    virtual void OnFocusMoved(KpxItem item) = 0; // null: nothing has the focus
    virtual void ShowInViewer(KpxItem item) = 0;

    KpxFolder folder = nullptr; // the one that is shown

private:
    class Update;
    void add(KpxItem item, bool asNewest);
    void remove(KpxItem item);

    std::unordered_map<KpxItem, BrowserItem> records;
    CFlagList<KpxItem> selected; // the newest first; ranges stand behind their anchor
    KpxItem focused = nullptr;
    int updates = 0, focusLocks = 0;
};
