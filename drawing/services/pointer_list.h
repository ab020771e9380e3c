// A doubly linked list of pointers that belong to others. An item without a pointer is blind: walks pass it by, so that
// it can be retired during a walk and be removed afterwards.
#pragma once

#pragma GCC visibility push(default)
extern "C" {
struct dsDList;
struct dsDListItem;

dsDList* dsDListCreate();
void dsDListDelete(dsDList* list); // with its items
// The next item that isn't blind, and its data where that is asked for.
dsDListItem* dsDListFirst(dsDList* list, void** data);
dsDListItem* dsDListLast(dsDList* list, void** data);
dsDListItem* dsDListNext(dsDListItem* item, void** data);
dsDListItem* dsDListPrev(dsDListItem* item, void** data);
void* dsDListData(dsDListItem* item);
void* dsDListChangeData(dsDListItem* item, void* data); // gives the old data

// After the reference (null: at the head), or before it (null: at the tail).
dsDListItem* dsDListAdd(dsDList* list, dsDListItem* reference, int after, void* data);
dsDListItem* dsDListAttach(dsDList* list, dsDListItem* reference, int after, dsDListItem* item);
void dsDListDetach(dsDList* list, dsDListItem* item);
void* dsDListRemove(dsDList* list, dsDListItem* item); // gives its data
dsDListItem* dsDListSwap(dsDList* list, dsDListItem* a, dsDListItem* b);
void* dsDListBlind(dsDListItem* item); // gives the old data
void dsDListConsolidateBlindness(dsDList* list);
}
#pragma GCC visibility pop
