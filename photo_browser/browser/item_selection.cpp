/*
 * Keeps the selection in two linked forms: a list of selected items, newest first, and for each
 * item a record that points to its list node or to null. AddItem stores the record's address as
 * the item's user data, so lookups don't search the list; records is an unordered_map, whose
 * elements keep their addresses when it grows. Changes by input pass through add and remove, which
 * queue repaints, inside an Update that reports to the derived class once the outermost one ends.
 * RemoveItem and ForgetAll must clear the user data before the records go.
 */
#include "photo_browser/browser/item_selection.h"

#include "browser_core/utilities.h"
#include "photo_browser/files/drag_files.h"

// Brackets a change with BeginUpdate and EndUpdate, also on an early return. With notify, the
// thumbnails are repainted at the end of this very scope, even if an outer one is still open, and
// before OnSelectionUpdated can be called.
class CItemSelection::Update {
public:
    Update(CItemSelection& selection, bool notify = false)
        : selection(selection)
        , notify(notify) {
        selection.BeginUpdate();
    }
    ~Update() {
        if (notify) selection.FlushRepaints();
        selection.EndUpdate();
    }
    // A copy would call EndUpdate a second time for one BeginUpdate and bring the count below
    // zero.
    Update(const Update&) = delete;
    Update& operator=(const Update&) = delete;

private:
    CItemSelection& selection;
    const bool notify;
};

CItemSelection::~CItemSelection() = default;

// ---- list of selected items -------------------------------------------------------------------------------------

bool CItemSelection::IsSelected(KpxItem item) const {
    const BrowserItem* record = GetBrowserItem(folder, item);
    return record && record->selection;
}

KpxItem CItemSelection::GetNewestSelected() const {
    const auto* newest = selected.GetFirst();
    return newest ? newest->item : nullptr;
}

// An item that is already selected keeps its place, even with asNewest; to make it the newest, it
// must be removed first. Without asNewest it goes to the end, so the beginning of a range stays in
// front.
void CItemSelection::add(KpxItem item, bool asNewest) {
    BrowserItem* record = GetBrowserItem(folder, item);
    if (!record || record->selection) return;
    record->selection = asNewest ? selected.InsertAt(nullptr, true, item) : selected.append(item);
    QueueRepaint(item);
}

void CItemSelection::remove(KpxItem item) {
    BrowserItem* record = GetBrowserItem(folder, item);
    if (!record || !record->selection) return;
    // The record's pointer is cleared in the same step, so it doesn't outlive the node and the
    // item can be added again.
    selected.remove(std::exchange(record->selection, nullptr));
    QueueRepaint(item);
}

// OnSelectionUpdated is called even if the update changed nothing, but not at the end of nested
// ones.
void CItemSelection::EndUpdate() {
    if (--updates == 0) OnSelectionUpdated();
}

// ---- changes ----------------------------------------------------------------------------------------------------

void CItemSelection::SelectItem(KpxItem item, bool clear, bool notify) {
    const Update update(*this, notify);
    // The item itself is spared, so it isn't queued for a repaint if it was selected before. The
    // inner call doesn't notify, because this function's own Update repaints at the end.
    if (clear) DeselectAllExcept(item, false);
    add(item, !clear);
}

void CItemSelection::DeselectItem(KpxItem item, bool notify) {
    const Update update(*this, notify);
    remove(item);
}

void CItemSelection::ToggleItem(KpxItem item, bool notify) {
    IsSelected(item) ? DeselectItem(item, notify) : SelectItem(item, false, notify);
}

void CItemSelection::DeselectAllExcept(KpxItem item, bool notify) {
    const Update update(*this, notify);
    // The current node is removed during the walk, so this relies on forEach() being able to go on
    // from there. A null item matches none, which deselects all.
    selected.forEach([&](KpxItem each) {
        if (each != item) remove(each);
    });
}

void CItemSelection::SelectRange(KpxItem item, bool clear, bool notify) {
    const KpxItem anchor = GetNewestSelected();
    // The walk below needs two different ends that are both in the folder. If they were equal, it
    // would meet an end only once and select everything up to the end of the folder.
    if (!anchor || anchor == item || !GetBrowserItem(folder, item)) return SelectItem(item, clear, notify);
    const Update update(*this, notify);
    if (clear) DeselectAllExcept(anchor, false);
    // Works in both directions. With the anchor d and the item b, the walk meets b first and sets
    // inside, adds c, then adds d and stops as inside was already set. The anchor stays the
    // newest, so the next range begins at it again.
    bool inside = false;
    for (KpxItem each = nullptr; (each = KpxFolderGetNextItem(folder, each));) {
        const bool isEnd = each == anchor || each == item;
        if (inside || isEnd) add(each, false);
        if (isEnd && std::exchange(inside, true)) break;
    }
}

void CItemSelection::SelectAll() {
    const Update update(*this, true);
    std::vector<KpxItem> places;
    for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));) {
        if (CanTakeAway(folder, {item})) {
            add(item, true);
        } else {
            // Items that can't be taken away lose an earlier selection too, so the list is empty
            // below only if the folder has nothing else.
            remove(item);
            places.push_back(item);
        }
    }
    // Disks in the trash would keep the user from deleting or putting back the files.
    if (!selected.empty()) return;
    for (const KpxItem place : places)
        add(place, true);
}

void CItemSelection::InvertSelection() {
    const Update update(*this, true);
    // Each item is visited once, so no change is undone. From a to d with only b selected, the
    // list becomes d, c, a: the last one added is the newest.
    for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));)
        IsSelected(item) ? remove(item) : add(item, true);
}

// ---- names ------------------------------------------------------------------------------------------------------

static std::string displayName(KpxFolder folder, KpxItem item) {
    KpxItemInfo info;
    return KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) ? info.displayName : "";
}

std::vector<KpxItem> CItemSelection::GetSelection() const {
    std::vector<KpxItem> items;
    for (KpxItem item = nullptr; (item = GetNextSelected(item));)
        items.push_back(item);
    return items;
}

bool CItemSelection::IsAnySelected(const std::function<bool(KpxItem item)>& test) const {
    for (const auto* node = selected.GetFirst(); node; node = selected.GetNext(node))
        if (test(node->item)) return true;
    return false;
}

// The comparison is exact, including case. Without a match the loop ends with null, which is
// returned.
KpxItem CItemSelection::FindItemByDisplayName(const std::string& name) const {
    KpxItem item = nullptr;
    while ((item = KpxFolderGetNextItem(folder, item)) && displayName(folder, item) != name) {
    }
    return item;
}

KpxItem CItemSelection::FindItemOf(const std::string& file) const {
    KpxItemInfo info;
    KpxItem item = nullptr;
    while ((item = KpxFolderGetNextItem(folder, item)) &&
           !(KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) && info.targetPath == file)) {
    }
    return item;
}

void CItemSelection::SelectByPattern(PatternUse use, const std::string& pattern) {
    const Update update(*this, true);
    if (use == PatternUse::Only) DeselectAll();
    KpxItem first = nullptr;
    for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));) {
        const bool matches = KpxUtilCheckWildcard(pattern.c_str(), displayName(folder, item).c_str());
        if (matches && (use == PatternUse::Only || use == PatternUse::Add)) add(item, true);
        // Remove hits the matches, Keep the others. With Keep and "*.jpg", b.txt is removed, while
        // a.jpg is compared with Remove and stays.
        if (use == (matches ? PatternUse::Remove : PatternUse::Keep)) remove(item);
        // Looks at the state after this step, so Remove never finds a first match and leaves the
        // focus where it is.
        if (!first && matches && IsSelected(item)) first = item;
    }
    if (!first) return;
    remove(first);                                  // so that it is selected last: Shift begins a range there
    SetFocusItem(first, MoveFocus | SelectFocused); // in sight, and Enter opens it
}

void CItemSelection::TypeAhead(const std::string& pattern) {
    KpxItem item = nullptr;
    while ((item = KpxFolderGetNextItem(folder, item)) &&
           !KpxUtilCheckWildcard(pattern.c_str(), displayName(folder, item).c_str())) {
    }
    if (!item) return; // a letter typed by mistake doesn't cost the selection
    const Update update(*this, true);
    DeselectAll();
    SetFocusItem(item, MoveFocus | SelectFocused);
}

// ---- the focus --------------------------------------------------------------------------------------------------

void CItemSelection::SetFocusItem(KpxItem item, uint32_t flags) {
    if (!folder || (item && !GetBrowserItem(folder, item))) return;
    // Only a plain move to the item that has the focus already is skipped; with a mode or
    // ClearSelection there may still be something to select or deselect.
    if (item == focused && (flags & ~ReportSelection) == MoveFocus) return;
    const Update update(*this);
    const uint32_t mode = flags & 0xFF;
    const bool clear = flags & ClearSelection;

    // For a range, the newest selected item must survive as its beginning, so SelectRange does the
    // clearing itself.
    if (clear && mode != SelectToFocused) DeselectAllExcept(nullptr, false);
    // Must come before the focus moves: with the focus on c and nothing selected, Shift and a
    // click on f select c to f.
    if (mode == SelectToFocused && selected.empty()) add(focused, true);
    if (flags & MoveFocus) {
        QueueRepaint(std::exchange(focused, item));
        QueueRepaint(item);
        // The selection below hasn't changed yet, so these functions see the new focus but not the
        // item's new state.
        OnFocusMoved(item);
        ReportFocus();
    }
    if (mode == SelectFocused) add(focused, true);
    if (mode == ToggleFocused) ToggleItem(focused, false);
    if (mode == SelectToFocused) SelectRange(focused, clear, false);

    if (flags & ReportSelection) flags& ReportLater ? PostSelectionChanged() : FlushRepaints();
}

// Unlocking doesn't report what was missed; the caller has to call this function afterwards if the
// viewer is to catch up.
void CItemSelection::ReportFocus() {
    if (focusLocks == 0) ShowInViewer(focused);
}

void CItemSelection::ClickItem(KpxItem item, bool shift, bool control) {
    // A click beside the items keeps the focus, whatever keys are held.
    if (!item) return DeselectAll();
    const uint32_t mode = shift ? SelectToFocused : control ? ToggleFocused : SelectFocused;
    const uint32_t clear = control ? KeepSelection : ClearSelection;
    SetFocusItem(item, ReportSelection | MoveFocus | clear | mode);
}

void CItemSelection::NavigateTo(KpxItem item, bool shift, bool control, bool selectKey) {
    if (!item) item = focused;
    const uint32_t report = ReportSelection | MoveFocus;
    // The select key doesn't clear other items, unlike a click. Without it, Control alone moves
    // just the focus.
    if (selectKey)
        SetFocusItem(item, report | (control ? ToggleFocused : shift ? SelectToFocused : SelectFocused));
    else if (shift || !control)
        ClickItem(item, shift, control);
    else
        SetFocusItem(item, report);
}

// ---- counting ---------------------------------------------------------------------------------------------------

KpxItem CItemSelection::GetNextSelected(KpxItem after, KpxItemInfo* info) const {
    KpxItem item = after;
    while ((item = KpxFolderGetNextItem(folder, item)) && !IsSelected(item)) {
    }
    if (item && info) KpxFolderGetItemInfo(folder, item, info, KpxSkipIcons);
    return item;
}

CItemSelection::Counts CItemSelection::CountItems() const {
    Counts counts;
    for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));)
        ++counts.items;
    KpxItemInfo info;
    for (const auto* node = selected.GetFirst(); node; node = selected.GetNext(node)) {
        ++counts.selected;
        // An item whose information can't be read is counted, but adds nothing to the size.
        if (KpxFolderGetItemInfo(folder, node->item, &info, KpxSkipIcons)) counts.selectedSize += info.size;
    }
    return counts;
}

// ---- added and removed items ------------------------------------------------------------------------------------

void CItemSelection::AddItem(KpxItem item) { KpxFolderSetItemUserData(folder, item, &records[item]); }

void CItemSelection::RemoveItem(KpxItem item, bool isShown) {
    if (item == focused && isShown) {
        const KpxItem next = KpxFolderGetNextItem(folder, item);
        SetFocusItem(next ? next : KpxFolderGetPrevItem(folder, item), MoveFocus);
    }
    // Still the focused item if isShown is false or no neighbour could take the focus; the handle
    // must not be kept.
    if (item == focused) focused = nullptr;
    // The node goes first, as the record holds the pointer to it.
    if (const BrowserItem* record = GetBrowserItem(folder, item)) selected.remove(record->selection);
    KpxFolderSetItemUserData(folder, item, nullptr);
    records.erase(item);
}

// The user may have gone on to another item, for example with Shift, which begins a range at the newest selected one.
// Or he has left this one out of the selection, so that the next command spares it.
void CItemSelection::FollowRenaming(KpxItem item, KpxItem renamed, bool select) {
    const Update update(*this);
    // The successor becomes the newest only if the old item was, so a range with Shift begins at
    // the same place as before. The old item stays selected until RemoveItem.
    if (IsSelected(item)) add(renamed, item == GetNewestSelected());
    if (item == focused)
        SetFocusItem(renamed, MoveFocus | (select && selected.empty() ? SelectFocused : KeepSelection));
}

void CItemSelection::ForgetAll() {
    selected.RemoveAll();
    focused = nullptr;
    // The folder must still be open here. Nothing is repainted or reported.
    for (const auto& [item, record] : records)
        KpxFolderSetItemUserData(folder, item, nullptr);
    records.clear();
}
