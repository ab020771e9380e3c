// The folders that a browser has shown, to go back and forward in.
#pragma once

#include <set>
#include <string>

#include "platform/base/guarded_list.h"
#include "platform/shell/item_id_list.h"

// What the user had made of a folder when he left it.
struct FolderView {
    std::set<std::string> selected; // names
    std::string focused;
    int position = 0; // how far it was scrolled
};

class CHistoryList {
public:
    static constexpr int longestMenu = 9;

    void Push(const ItemIdList& place); // forgets what was forward; the same place again changes nothing
    void DropCurrent();                 // with what was forward; the one before it becomes the current one
    void Clear();
    void Remember(const ItemIdList& place, FolderView view); // when that is the current one
    const FolderView& GetView() const;                       // of the current one

    int GetBackCount() const { return count(&CHistoryList::before); } // at most longestMenu
    int GetForwardCount() const { return count(&CHistoryList::after); }
    std::string GetBackName(int n) const { return nameOf(find(&CHistoryList::before, n)); } // n from 0; "" for none
    std::string GetForwardName(int n) const { return nameOf(find(&CHistoryList::after, n)); }
    // Makes that place the current one. Null: there is none, and nothing changes. Valid until it is forgotten.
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

    int count(Direction direction) const;
    Node* find(Direction direction, int n) const;
    static std::string nameOf(const Node* node) { return node ? node->item.name : std::string(); }
    const ItemIdList* go(Node* node);

    CFlagList<Entry> entries; // the oldest first
    Node* current = nullptr;
};
