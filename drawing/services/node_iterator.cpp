/*
 * Holds the parts of CIterator that take several steps: balancing locks, stepping that returns the
 * object left behind, and removal, which calls leave() first.
 */
#include "drawing/services/node_iterator.h"

CIterator::CIterator(CServer* server)
    : server(server) {
    FirstPos();
}

CIterator::~CIterator() {
    while (locks > 0)
        Unlock();
}

void CIterator::LockForRead() {
    KDBELockForRead(server);
    ++locks;
}
void CIterator::LockForWrite() {
    KDBELockForWrite(server);
    ++locks;
}
void CIterator::Unlock() {
    // Ignores a surplus call, which could otherwise release a lock that someone else holds on the
    // list.
    if (locks == 0) return;
    --locks;
    KDBEUnlock(server);
}

CObjBase* CIterator::operator++(int) {
    CObjBase* object = (*this)();
    NextPos();
    return object;
}
CObjBase* CIterator::operator--(int) {
    CObjBase* object = (*this)();
    PrevPos();
    return object;
}

// Must run before the node is unlinked, while the list can still be walked from it.
void CIterator::leave(const CStdNode* node) {
    if (!node) return;
    if (node == stored) stored = nullptr;
    if (node != position) return;
    FirstPos();
    if (node == position) NextPos();
}
void CIterator::Delete(CStdNode* node) {
    leave(node);
    KDBEDelete(node);
}
CStdNode* CIterator::Remove(CStdNode* node) {
    leave(node);
    return KDBERemove(node);
}
