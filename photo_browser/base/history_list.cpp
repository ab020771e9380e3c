/*
 * Keeps visited folders in one list, oldest first, with a pointer to the current entry; going back
 * or forward moves only that pointer. Pushing a new place cuts off what follows the pointer, so
 * the current entry is then the last. The back and forward variants share their code by passing
 * before() or after() as the direction.
 */
#include "photo_browser/base/history_list.h"

#include "browser_core/folders.h"
#include "photo_browser/base/folders.h"
#include "platform/base/path.h"
#include "platform/shell/file_types.h"
#include "platform/shell/special_folders.h"

void CHistoryList::Push(const ItemIdList& place) {
    // Showing the same place again, as after a refresh, mustn't cost the user the forward entries.
    if (current && KpxFolderComparePIDL(&current->item.place, &place)) return;
    TruncateForward();
    SHFILEINFO info;
    SHGetFileInfo(place, &info, SHGFI_DISPLAYNAME);
    current = entries.append({place, info.szDisplayName, {}});
}

void CHistoryList::DropCurrent() {
    if (!current) return;
    TruncateForward();
    entries.remove(current);
    // The entry was the last one after truncating, so the new last one is its predecessor, or null
    // if the list is now empty.
    current = entries.GetLast();
}

void CHistoryList::Forget(const std::string& folder) {
    // Held throughout, because both loops step on from a node that they may just have removed.
    const CFlagList<Entry>::Walk walk(entries);
    for (Node* node = entries.GetFirst(); node; node = entries.GetNext(node))
        if (node != current && path::isWithin(SHGetPathFromIDList(node->item.place), folder)) entries.remove(node);
    for (Node* node = entries.GetFirst(); node; node = entries.GetNext(node)) {
        Node* const previous = entries.GetPrevious(node);
        // With A, B, A, forgetting B leaves A twice in a row. Of such a pair the current entry
        // survives, so `current` stays valid.
        if (previous && KpxFolderComparePIDL(&previous->item.place, &node->item.place))
            entries.remove(previous == current ? node : previous);
    }
}

void CHistoryList::forgetMissing(Direction direction, int count) {
    for (int i = 0; i < count;) {
        const Node* const node = find(direction, i);
        if (!node) return;
        const std::string folder = SHGetPathFromIDList(node->item.place);
        // After Forget(), the next candidate has moved up to the same index, so `i` advances only
        // past entries that are kept.
        isMissing(folder) ? Forget(folder) : void(++i);
    }
}

void CHistoryList::Clear() {
    entries.RemoveAll();
    current = nullptr;
}

void CHistoryList::Remember(const ItemIdList& place, FolderView view) {
    // The comparison keeps a view from being stored with the wrong entry if the current place has
    // changed meanwhile.
    if (current && KpxFolderComparePIDL(&current->item.place, &place)) current->item.view = std::move(view);
}

const FolderView& CHistoryList::GetView() const {
    static const FolderView none;
    return current ? current->item.view : none;
}

void CHistoryList::TruncateForward() {
    while (current && entries.GetLast() != current)
        entries.remove(entries.GetLast());
}

int CHistoryList::count(Direction direction) const {
    int found = 0;
    while (found < longestMenu && find(direction, found))
        ++found;
    return found;
}

CHistoryList::Node* CHistoryList::find(Direction direction, int n) const {
    if (!current || n < 0) return nullptr;
    // The first step is taken before counting, so with A, B, C and C current, going back finds B
    // for 0, A for 1 and null for 2.
    Node* node = (this->*direction)(current);
    while (node && n-- > 0)
        node = (this->*direction)(node);
    return node;
}

const ItemIdList* CHistoryList::go(Node* node) {
    if (!node) return nullptr;
    current = node;
    return &node->item.place;
}
