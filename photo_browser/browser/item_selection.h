// The selected items of the current folder, and the focused one. Views only draw this state and report mouse and
// keyboard input. The browser window derives from this class and is notified of changes through the protected
// functions.
//
// Items are handles; all functions ignore items that were removed.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "photo_browser/browser/browser_item.h"

// Flags of SetFocusItem(): one of the first four, combined with any of the others.
enum FocusFlags : uint32_t {
    KeepSelection = 0,
    SelectFocused = 1,
    ToggleFocused = 2,
    SelectToFocused = 3,          // from the item that was selected last
    ReportLater = 0x10000000,     // repaints later, together with other changes; only with ReportSelection
    ClearSelection = 0x20000000,  // deselects all other items first; with SelectToFocused, all outside of the range
    MoveFocus = 0x40000000,       // moves the focus to the given item
    ReportSelection = 0x80000000, // repaints the changed thumbnails immediately
};

enum class PatternUse : int { Only = 0, Add = 1, Remove = 2, Keep = 3 }; // Keep: deselects all items that don't match

class CItemSelection {
public:
    virtual ~CItemSelection();

    // ---- state

    bool IsSelected(KpxItem item) const;
    KpxItem GetFocusedItem() const { return focused; } // may be unselected
    KpxItem GetNewestSelected() const; // beginning of a range that is extended with Shift; null if nothing is selected
    // In the folder's order; after null: the first one.
    KpxItem GetNextSelected(KpxItem after, KpxItemInfo* info = nullptr) const;
    std::vector<KpxItem> GetSelection() const; // in the folder's order
    // In any order, so that it is fast in large folders.
    bool IsAnySelected(const std::function<bool(KpxItem item)>& test) const;
    KpxItem FindItemByDisplayName(const std::string& name) const;
    KpxItem FindItemOf(const std::string& file) const; // the file itself or a link to it
    struct Counts {
        size_t items = 0, selected = 0;
        uint64_t selectedSize = 0;
    };
    Counts CountItems() const;

    // ---- user input in a view

    void ClickItem(KpxItem item, bool shift, bool control);                  // null clears the selection
    void NavigateTo(KpxItem item, bool shift, bool control, bool selectKey); // null: the focused item
    void TypeAhead(const std::string& pattern);
    void SetFocusItem(KpxItem item, uint32_t flags); // flags: FocusFlags

    // ---- changes. notify: repaints the thumbnails at the end; the item list is always updated.

    void SelectItem(KpxItem item, bool clear, bool notify);
    void DeselectItem(KpxItem item, bool notify);
    void ToggleItem(KpxItem item, bool notify);
    void DeselectAllExcept(KpxItem item, bool notify);
    void SelectRange(KpxItem item, bool clear, bool notify);
    virtual void SelectAll();
    void DeselectAll() { DeselectAllExcept(nullptr, true); }
    void InvertSelection();
    void SelectByPattern(PatternUse use, const std::string& pattern); // the first selected match gets the focus

    // Changes between these calls update the views only once. Calls can be nested.
    void BeginUpdate() { ++updates; }
    void EndUpdate();

    // While locked, the viewer doesn't follow the focus, for example when something is dragged over a view. Calls are
    // counted.
    void LockFocusReport(bool lock) { focusLocks += lock ? 1 : -1; }
    void ReportFocus();

protected:
    void AddItem(KpxItem item);                  // creates the item's data
    void RemoveItem(KpxItem item, bool isShown); // deletes the item's data; isShown: moves the focus to a neighbour
    // Gives the selection and the focus to the item's successor. select: also if nothing is selected.
    void FollowRenaming(KpxItem item, KpxItem renamed, bool select);
    void ForgetAll(); // to be called before the folder is closed

    virtual void QueueRepaint(KpxItem item) = 0; // called when the item's thumbnail must be repainted
    virtual void FlushRepaints() = 0;            // repaints the queued thumbnails
    virtual void PostSelectionChanged() = 0;     // repaints them later, with one message for several changes
    virtual void OnSelectionUpdated() = 0;       // called at the end of the outermost update
    virtual void OnFocusMoved(KpxItem item) = 0; // null if no item has the focus
    virtual void ShowInViewer(KpxItem item) = 0;

    KpxFolder folder = nullptr; // the current folder

private:
    class Update;
    void add(KpxItem item, bool asNewest);
    void remove(KpxItem item);

    std::unordered_map<KpxItem, BrowserItem> records;
    CFlagList<KpxItem> selected; // newest first; a range is added behind its beginning
    KpxItem focused = nullptr;
    int updates = 0, focusLocks = 0;
};
