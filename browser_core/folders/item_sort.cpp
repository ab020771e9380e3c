/*
 * Sorts items by precomputed columns, so that costly keys such as locale keys are made once per
 * item and not in each comparison. columnsFor turns the sort keys into columns, led by two that
 * put folders and items without a path first. sortItems then sorts a list of indices by the first
 * column that differs, and finally moves the items into that order. The columns are addressed by
 * the old indices, so the items must stay where they are until the sort has ended.
 */
#include "browser_core/folders/item_sort.h"

#include <algorithm>
#include <cstdlib>

#include "platform/base/path.h"
#include "platform/base/text.h"

namespace {
// The values of one sort key for all items, computed once before sorting. Texts are compared bytewise.
struct Column {
    // One of the two is filled; empty texts mean that the numbers count.
    std::vector<std::string> texts;
    std::vector<uint64_t> numbers;
    bool isDownwards = false;

    int compare(size_t a, size_t b) const {
        // Subtracting the two comparisons gives -1, 0 or 1. The difference of the values
        // themselves would wrap around: 3 - 5 is a huge unsigned number.
        const int order =
            texts.empty() ? (numbers[a] > numbers[b]) - (numbers[a] < numbers[b]) : texts[a].compare(texts[b]);
        return isDownwards ? -order : order;
    }
};
using Items = std::vector<std::unique_ptr<Item>>;

Column textColumn(const Items& items, std::string (*text)(const Item&)) {
    Column column;
    column.texts.reserve(items.size());
    for (const auto& item : items)
        column.texts.push_back(text(*item));
    return column;
}

Column numberColumn(const Items& items, uint64_t (*number)(const Item&)) {
    Column column;
    column.numbers.reserve(items.size());
    for (const auto& item : items)
        column.numbers.push_back(number(*item));
    return column;
}

// Items without an extension come last in ascending order.
std::string extensionKey(const Item& item) {
    // A lone dot counts as no extension. The byte 0xFF ranks highest, since std::string compares
    // characters as unsigned.
    const std::string extension = path::extension(item.data.path);
    return extension.size() < 2 ? "\xFF" : lowerText(extension.substr(1));
}

Column columnOf(const Items& items, int key) {
    switch (std::abs(key)) {
    case KpxSortShell: return numberColumn(items, [](const Item& item) { return uint64_t(item.shellRank); });
    case KpxSortName: return textColumn(items, [](const Item& item) { return localeKey(item.data.displayName()); });
    case KpxSortSize: return numberColumn(items, [](const Item& item) { return item.data.size; });
    case KpxSortExtension: return textColumn(items, extensionKey);
    case KpxSortType: return textColumn(items, [](const Item& item) { return localeKey(*item.data.typeName); });
    case KpxSortWritten: return numberColumn(items, [](const Item& item) { return item.data.written.ticks; });
    // An index of -1 becomes 0 and sorts first. Without the addition it would turn into the
    // largest number and sort last.
    case KpxSortUser: return numberColumn(items, [](const Item& item) { return uint64_t(item.userIndex + 1); });
    default: return textColumn(items, [](const Item& item) { return naturalKey(item.data.displayName()); });
    }
}

std::vector<Column> columnsFor(const Items& items, const std::vector<int>& keys) {
    std::vector<Column> columns;
    // The shell's rank as the only key decides alone, without the grouping by folders.
    const bool isShellOrderOnly = keys.size() == 1 && std::abs(keys[0]) == KpxSortShell;
    if (!isShellOrderOnly) {
        // False sorts before true, so folders get 0 and lead. These two columns are never
        // reversed, whatever the sign of the keys.
        columns.push_back(numberColumn(items, [](const Item& item) { return uint64_t(!item.data.isFolder); }));
        columns.push_back(numberColumn(items, [](const Item& item) { return uint64_t(!item.data.path.empty()); }));
    }
    for (const int key : keys) {
        // The first key out of range ends the list: {KpxSortSize, 0, KpxSortName} sorts by size
        // alone.
        if (key == 0 || std::abs(key) > KpxSortNatural) break;
        columns.push_back(columnOf(items, key));
        columns.back().isDownwards = key < 0 && key != -KpxSortUser; // the user's order can't be reversed
    }
    return columns;
}
} // namespace

void sortItems(Items& items, const std::vector<int>& keys) {
    const std::vector<Column> columns = columnsFor(items, keys);
    std::vector<uint32_t> order(items.size());
    for (uint32_t i = 0; i < order.size(); ++i)
        order[i] = i;
    // Items that are equal in every column keep their previous order.
    std::stable_sort(order.begin(), order.end(), [&](uint32_t a, uint32_t b) {
        for (const Column& column : columns)
            if (const int difference = column.compare(a, b)) return difference < 0;
        return false;
    });
    Items sorted;
    sorted.reserve(items.size());
    for (const uint32_t index : order)
        sorted.push_back(std::move(items[index]));
    items = std::move(sorted);
}
