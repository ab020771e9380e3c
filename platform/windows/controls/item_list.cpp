#include "platform/windows/controls/item_list.h"

#include <algorithm>

#include "platform/base/text.h"

bool ItemList::byText(const ListItem& a, const ListItem& b) { return compareLocale(a.text, b.text) < 0; }

int ItemList::insertSorted(ListItem item, const Order& order) {
    auto place = std::upper_bound(items.begin(), items.end(), item, order);
    place = items.insert(place, std::move(item)); // inserting may have moved the items in memory
    return int(place - items.begin());
}

int ItemList::insert(int index, ListItem item) {
    if (index < 0) index = count();
    if (index > count()) return -1;
    items.insert(items.begin() + index, std::move(item));
    return index;
}

int ItemList::find(int after, const std::function<bool(const ListItem&)>& fits) const {
    for (int i = 1; i <= count(); ++i) {
        int index = (std::max(after, -1) + i) % count();
        if (fits(items[size_t(index)])) return index;
    }
    return -1;
}

int ItemList::findStart(std::string_view text, int after) const {
    return find(after, [&](const ListItem& item) { return startsWithNoCase(item.text, text); });
}

int ItemList::findExact(std::string_view text, int after) const {
    return find(after, [&](const ListItem& item) { return equalNoCase(item.text, text); });
}
