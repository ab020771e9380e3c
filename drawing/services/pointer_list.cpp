/*
 * Keeps items in order and lets callers hide some without breaking a walk. Attaching and detaching
 * hold the linking logic; adding, removing and swapping are built on them. An item passed together
 * with a list must belong to it, since its links are used to change that list's ends.
 */
#include "drawing/services/pointer_list.h"

#include <new>
#include <utility>

struct dsDListItem {
    dsDListItem* previous = nullptr;
    dsDListItem* next = nullptr;
    void* data = nullptr;
};
struct dsDList {
    dsDListItem* head = nullptr;
    dsDListItem* tail = nullptr;
};

// Tests the given item before moving, so functions that continue a walk pass its neighbour. At the
// end both the result and `data` are null.
static dsDListItem* seeing(dsDListItem* item, dsDListItem* dsDListItem::*direction, void** data) {
    while (item && !item->data)
        item = item->*direction;
    if (data) *data = item ? item->data : nullptr;
    return item;
}

dsDList* dsDListCreate() { return new (std::nothrow) dsDList; }
void dsDListDelete(dsDList* list) {
    while (list && list->head)
        dsDListRemove(list, list->head);
    delete list;
}

dsDListItem* dsDListFirst(dsDList* list, void** data) {
    return seeing(list ? list->head : nullptr, &dsDListItem::next, data);
}
dsDListItem* dsDListLast(dsDList* list, void** data) {
    return seeing(list ? list->tail : nullptr, &dsDListItem::previous, data);
}
dsDListItem* dsDListNext(dsDListItem* item, void** data) {
    return seeing(item ? item->next : nullptr, &dsDListItem::next, data);
}
dsDListItem* dsDListPrev(dsDListItem* item, void** data) {
    return seeing(item ? item->previous : nullptr, &dsDListItem::previous, data);
}
void* dsDListData(dsDListItem* item) { return item ? item->data : nullptr; }
void* dsDListChangeData(dsDListItem* item, void* data) { return item ? std::exchange(item->data, data) : nullptr; }

dsDListItem* dsDListAdd(dsDList* list, dsDListItem* reference, int after, void* data) {
    auto* item = list ? new (std::nothrow) dsDListItem{.data = data} : nullptr;
    return item ? dsDListAttach(list, reference, after, item) : nullptr;
}

// `item` must not be linked yet, as both its links are overwritten. Where it has no neighbour, the
// list's head or tail is set instead; in an empty list both are.
dsDListItem* dsDListAttach(dsDList* list, dsDListItem* reference, int after, dsDListItem* item) {
    if (!list || !item) return nullptr;
    item->previous = after ? reference : reference ? reference->previous : list->tail;
    item->next = !after ? reference : reference ? reference->next : list->head;
    (item->next ? item->next->previous : list->tail) = item;
    (item->previous ? item->previous->next : list->head) = item;
    return item;
}

// The item isn't freed and keeps its data, so it can be attached again.
void dsDListDetach(dsDList* list, dsDListItem* item) {
    if (!list || !item) return;
    (item->previous ? item->previous->next : list->head) = item->next;
    (item->next ? item->next->previous : list->tail) = item->previous;
}

void* dsDListRemove(dsDList* list, dsDListItem* item) {
    if (!list || !item) return nullptr;
    dsDListDetach(list, item);
    void* data = item->data;
    delete item;
    return data;
}

dsDListItem* dsDListSwap(dsDList* list, dsDListItem* a, dsDListItem* b) {
    if (!list || !a || !b || a == b) return a;
    // If b stands directly before a, `before` would be b itself, and b would be attached after
    // itself. With the two exchanged, the first always moves behind the second: x a b y becomes x
    // b y, x b a y, x a y and finally x b a y.
    if (a->previous == b) std::swap(a, b);
    dsDListItem* before = a->previous;
    dsDListDetach(list, a);
    dsDListAttach(list, b, true, a);
    dsDListDetach(list, b);
    return dsDListAttach(list, before, true, b);
}

void* dsDListBlind(dsDListItem* item) { return dsDListChangeData(item, nullptr); }
void dsDListConsolidateBlindness(dsDList* list) {
    for (dsDListItem* item = list ? list->head : nullptr; item;) {
        // Read first, since dsDListRemove() frees the item.
        dsDListItem* next = item->next;
        if (!item->data) dsDListRemove(list, item);
        item = next;
    }
}
