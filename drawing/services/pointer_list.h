// A doubly linked list of pointers, which it doesn't own. Items without a pointer are blind: enumerations skip them. So
// an item can be blinded during an enumeration and removed afterwards.
#pragma once

#pragma GCC visibility push(default)
extern "C" {
struct dsDList;
struct dsDListItem;

dsDList* dsDListCreate();
void dsDListDelete(dsDList* list); // including its items
// These functions skip blind items. `data` may be null.
dsDListItem* dsDListFirst(dsDList* list, void** data);
dsDListItem* dsDListLast(dsDList* list, void** data);
dsDListItem* dsDListNext(dsDListItem* item, void** data);
dsDListItem* dsDListPrev(dsDListItem* item, void** data);
void* dsDListData(dsDListItem* item);
void* dsDListChangeData(dsDListItem* item, void* data); // returns the previous data

// Inserts after the reference (null: at the head), or before it (null: at the end).
dsDListItem* dsDListAdd(dsDList* list, dsDListItem* reference, int after, void* data);
dsDListItem* dsDListAttach(dsDList* list, dsDListItem* reference, int after, dsDListItem* item);
void dsDListDetach(dsDList* list, dsDListItem* item);
void* dsDListRemove(dsDList* list, dsDListItem* item); // returns its data
dsDListItem* dsDListSwap(dsDList* list, dsDListItem* a, dsDListItem* b);
void* dsDListBlind(dsDListItem* item); // returns the previous data
void dsDListConsolidateBlindness(dsDList* list);
}
#pragma GCC visibility pop
