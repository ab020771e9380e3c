// The folders that a browser has shown, for going back and forward.
#pragma once

#include <set>
#include <string>

#include "platform/base/guarded_list.h"
#include "platform/shell/item_id_list.h"

// The state of a folder's view when the user left it.
struct FolderView {
    std::set<std::string> selected; // names of the selected items
    std::string focused;
    int position = 0; // scroll position
};

class CHistoryList {
public:
    static constexpr int longestMenu = 9;

    // Drops the entries after the current one; does nothing if `place` is the current one.
    void Push(const ItemIdList& place);
    void DropCurrent(); // drops also the entries after it; the previous entry becomes the current one
    // Drops the folder and all inside it. Neighbours with the same place then become one. The current entry stays.
    void Forget(const std::string& folder);
    // Drop folders that were deleted, renamed or moved since, until the next `count` entries exist. The others aren't
    // checked, since they may be on slow disks, or on one that will be plugged in again.
    void ForgetMissingBack(int count) { forgetMissing(&CHistoryList::before, count); }
    void ForgetMissingForward(int count) { forgetMissing(&CHistoryList::after, count); }
    void Clear();
    void Remember(const ItemIdList& place, FolderView view); // ignored unless `place` is the current entry
    const FolderView& GetView() const;                       // view of the current entry

    int GetBackCount() const { return count(&CHistoryList::before); } // at most longestMenu
    int GetForwardCount() const { return count(&CHistoryList::after); }
    // N counts from 0; "" if there is no such entry.
    std::string GetBackName(int n) const { return nameOf(find(&CHistoryList::before, n)); }
    std::string GetForwardName(int n) const { return nameOf(find(&CHistoryList::after, n)); }
    // Makes that entry the current one. Returns null if there is none. Valid until the entry is dropped.
    const ItemIdList* GoBack(int n) { return go(find(&CHistoryList::before, n)); }
    const ItemIdList* GoForward(int n) { return go(find(&CHistoryList::after, n)); }
    void TruncateForward();

private:
    struct Entry {
        ItemIdList place;
        std::string name;
        FolderView view;
    };
    using Node = CFlagList<Entry>::Node;
    using Direction = Node* (CHistoryList::*)(const Node*) const;
    Node* before(const Node* node) const { return entries.GetPrevious(node); }
    Node* after(const Node* node) const { return entries.GetNext(node); }

    void forgetMissing(Direction direction, int count);
    int count(Direction direction) const;
    Node* find(Direction direction, int n) const;
    static std::string nameOf(const Node* node) { return node ? node->item.name : std::string(); }
    const ItemIdList* go(Node* node);

    CFlagList<Entry> entries; // oldest first
    Node* current = nullptr;
};
