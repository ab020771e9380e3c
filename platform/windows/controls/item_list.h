// The items behind list boxes and combo boxes: order, search and selection, without any window.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

struct ListItem {
    std::string text;
    uintptr_t data = 0;
    int height = 0; // 0: the list's
    int check = 0;
    bool selected = false;
};

class ItemList {
public:
    std::vector<ListItem> items;

    using Order = std::function<bool(const ListItem&, const ListItem&)>;
    static bool byText(const ListItem& a, const ListItem& b); // as the user's language sorts

    int count() const { return int(items.size()); }
    bool has(int index) const { return index >= 0 && index < count(); }
    int insertSorted(ListItem item, const Order& order);
    int insert(int index, ListItem item); // a bad index gives -1
    // Looks behind "after" and goes on at the beginning; -1: not there.
    int findStart(std::string_view text, int after) const;
    int findExact(std::string_view text, int after) const;

private:
    int find(int after, const std::function<bool(const ListItem&)>& fits) const;
};
