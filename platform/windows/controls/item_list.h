// The items of list boxes and combo boxes: their order, search and selection, independent of any window.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

struct ListItem {
    std::string text;
    uintptr_t data = 0;
    int height = 0; // 0: the default height of the list
    int check = 0;
    bool selected = false;
};

class ItemList {
public:
    std::vector<ListItem> items;

    using Order = std::function<bool(const ListItem&, const ListItem&)>;
    static bool byText(const ListItem& a, const ListItem& b); // in the sort order of the user's language

    int count() const { return int(items.size()); }
    bool has(int index) const { return index >= 0 && index < count(); }
    int insertSorted(ListItem item, const Order& order);
    int insert(int index, ListItem item); // returns -1 for an invalid index
    // Searches from the item behind `after` to the end, then from the start; -1: not found.
    int findStart(std::string_view text, int after) const;
    int findExact(std::string_view text, int after) const;

private:
    int find(int after, const std::function<bool(const ListItem&)>& fits) const;
};
