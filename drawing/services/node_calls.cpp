/*
 * Wraps the methods of lists and nodes in free functions, nearly all of which accept null.
 * Insertions end in Attach(), where a null predecessor stands for the head, and a move is a
 * Detach() followed by an Attach(). Detach() hands the list's reference to the caller, which is
 * why KDBEDelete() releases what KDBERemove() returns. Enumerations and searches with a visitor
 * share the loop in KDBEFindNext().
 */
#include "drawing/services/node_calls.h"

#include <cstdlib>
#include <new>

CStdServer* KDBECreateServer(bool fastIndex) {
    auto* server = new (std::nothrow) CStdServer;
    if (server) server->EnableFastIndex(fastIndex);
    return server;
}
void KDBEDestroyServer(CServer* server) {
    // Gives up one reference; the list lives on while others hold it.
    if (server) server->Release();
}

CStdNode* KDBEGetFirstNode(CServer* server) { return server ? server->GetFirst() : nullptr; }
CStdNode* KDBEGetLastNode(CServer* server) { return server ? server->GetLast() : nullptr; }
CStdNode* KDBEGetNextNode(CStdNode* node) { return node ? node->next() : nullptr; }
CStdNode* KDBEGetPrevNode(CStdNode* node) { return node ? node->previous() : nullptr; }
uint32_t KDBEGetCount(CServer* server) { return server ? server->GetCount() : 0; }
CServer* KDBEGetServer(CStdNode* node) { return node ? node->server() : nullptr; }
CObjBase* KDBEGetData(CStdNode* node) { return node ? node->data() : nullptr; }

CStdNode* KDBECreateNode(CObjBase* object, uint32_t flags) {
    constexpr uint32_t otherKinds = 0x20000 | 0x40000;
    // Only these two bits are refused. Other bits are ignored and give an ordinary node.
    return flags & otherKinds ? nullptr : new (std::nothrow) CStdNode(object);
}
void KDBEDestroyNode(CStdNode* node) {
    if (node) node->Release();
}
CStdNode* KDBECreateLinkNode(CStdNode*) { return nullptr; }
CStdNode* KDBEGetLinkNode(CStdNode* node) { return node; }

void KDBESetLabel(CStdNode* node, const char* text) {
    // Replaces the string, so pointers that KDBEGetLabel() returned earlier become invalid.
    if (node) node->label = text ? std::make_unique<std::string>(text) : nullptr;
}
const char* KDBEGetLabel(CStdNode* node) { return node && node->label ? node->label->c_str() : nullptr; }

// Begins with `node` itself, so a search that continues has to pass the node after the last hit.
static CStdNode* findLabel(CStdNode* node, std::string_view text) {
    while (node && !(node->label && *node->label == text))
        node = node->next();
    return node;
}
CStdNode* KDBEFindFirstLabeled(CServer* server, std::string_view text) {
    return findLabel(KDBEGetFirstNode(server), text);
}
CStdNode* KDBEFindNextLabeled(CServer*, CStdNode* after, std::string_view text) {
    return findLabel(KDBEGetNextNode(after), text);
}

uint16_t KDBEGetUserFlags(CStdNode* node) { return node ? node->userFlags : 0; }
void KDBESetUserFlags(CStdNode* node, uint16_t mask) {
    // Adds bits and keeps the others: 0b0110 with mask 0b0001 becomes 0b0111. Resetting 0b0010
    // then leaves 0b0101.
    if (node) node->userFlags |= mask;
}
void KDBEResetUserFlags(CStdNode* node, uint16_t mask) {
    if (node) node->userFlags &= uint16_t(~mask);
}

CStdNode* KDBEAddToEnd(CServer* server, CStdNode* node) { return KDBEAddBefore(server, nullptr, node); }
CStdNode* KDBEAddToBegin(CServer* server, CStdNode* node) { return KDBEAddAfter(server, nullptr, node); }
CStdNode* KDBEAddAfter(CServer* server, CStdNode* after, CStdNode* node) {
    return server ? server->Attach(node, after) : nullptr;
}
CStdNode* KDBEAddBefore(CServer* server, CStdNode* before, CStdNode* node) {
    // If `before` is the first node, its predecessor is null, which inserts at the head as wanted.
    // In an empty list the last node is null, with the same effect.
    return KDBEAddAfter(server, before ? before->previous() : KDBEGetLastNode(server), node);
}

// Needs a node that is in a list. Moving a node behind itself must be skipped, as `after` would no
// longer be in the list when the node is attached again.
void moveBehind(CStdNode* node, CStdNode* after) {
    if (node == after) return;
    CServer* server = node->server();
    server->Detach(node);
    server->Attach(node, after);
}
void KDBESwapNodes(CStdNode* a, CStdNode* b) {
    if (!a || !b || a == b || !a->server() || a->server() != b->server()) return;
    // If b comes directly before a, `before` would be b itself and neither move would change
    // anything. Exchanging the names avoids that.
    if (a->previous() == b) std::swap(a, b);
    CStdNode* before = a->previous();
    // For P a X b, the first move gives P X b a and the second P b X a.
    moveBehind(a, b);
    moveBehind(b, before);
}
void KDBEToEnd(CStdNode* node) {
    if (KDBEGetNextNode(node)) moveBehind(node, node->server()->GetLast());
}
void KDBEToBegin(CStdNode* node) {
    if (KDBEGetPrevNode(node)) moveBehind(node, nullptr);
}
void KDBEMoveForward(CStdNode* node) {
    if (CStdNode* next = KDBEGetNextNode(node)) moveBehind(node, next);
}
void KDBEMoveBackward(CStdNode* node) {
    // Going behind the node before the previous one: in A B C, C goes behind A, giving A C B. For
    // B that node is null, so B becomes the head.
    if (CStdNode* previous = KDBEGetPrevNode(node)) moveBehind(node, previous->previous());
}

// Does nothing to a node that is in no list, since KDBERemove() returns null for it. Such a node
// needs KDBEDestroyNode().
void KDBEDelete(CStdNode* node) { KDBEDestroyNode(KDBERemove(node)); }
void KDBEDelete(CServer* server, const CObjBase* object) { KDBEDelete(KDBEFindNode(server, object)); }
CStdNode* KDBERemove(CStdNode* node) { return node && node->server() ? node->server()->Detach(node) : nullptr; }
CStdNode* KDBERemove(CServer* server, const CObjBase* object) { return KDBERemove(KDBEFindNode(server, object)); }

CStdNode* KDBEFindNode(CServer* server, const CObjBase* object) { return server ? server->FindNode(object) : nullptr; }
CStdNode* KDBEGetNode(CServer* server, uint64_t index) { return server ? server->GetNode(uint32_t(index)) : nullptr; }
CStdNode* KDBEGetNode(CServer* server, CStdNode* from, int64_t offset) {
    const uint64_t base = KDBEGetAbsIndex(server, from);
    return base == CServer::noIndex ? nullptr : KDBEGetNode(server, base, offset);
}
CStdNode* KDBEGetNode(CServer* server, uint64_t base, int64_t offset) {
    // A negative offset works through unsigned wraparound: 5 + uint64_t(-2) is 3.
    return KDBEGetNode(server, base + uint64_t(offset));
}
uint64_t KDBEGetAbsIndex(CServer* server, CStdNode* node) {
    return server ? server->GetAbsIndex(node) : CServer::noIndex;
}
uint64_t KDBEGetRelIndex(CServer* server, CStdNode* from, CStdNode* to) {
    const uint64_t start = KDBEGetAbsIndex(server, from), end = KDBEGetAbsIndex(server, to);
    // If `from` isn't in the list, the result is the absolute index of `to`.
    return start == CServer::noIndex || end == CServer::noIndex ? end : end - start;
}
void KDBESetFastIndex(CServer* server, bool enable) {
    if (server) server->EnableFastIndex(enable);
}
void KDBECreateFastIndex(CServer* server) {
    if (server) server->CreateFastIndex();
}

CStdNode* KDBEFindNext(CStdNode* from, const NodeVisitor& matches, uint16_t mask) {
    // Keeps references to both nodes, as the visitor may remove one of them.
    for (Holder<CStdNode> node = from, next; node; node = std::move(next)) {
        // Fetched before the visit, because a node that the visitor removes no longer leads to its
        // successor.
        next = node->next();
        const bool counts = mask == 0 || (node->userFlags & mask);
        // The result carries no reference, so the caller must not use it if the visitor deleted
        // that node.
        if (counts && matches(node.get())) return node.get();
        // Reads the successor again, as the visitor may have removed the old one or inserted
        // another.
        if (node->isAttached()) next = node->next();
        // Both the visited node and its successor were removed, so there is no way back into the
        // list.
        if (next && !next->isAttached()) return nullptr;
    }
    return nullptr;
}
CStdNode* KDBEFindFirst(CServer* server, const NodeVisitor& matches, uint16_t mask) {
    return KDBEFindNext(KDBEGetFirstNode(server), matches, mask);
}
void KDBEForEach(CServer* server, const NodeVisitor& visit, uint16_t mask) { KDBEFindFirst(server, visit, mask); }
void KDBEForEach(CStdNode* from, const NodeVisitor& visit, uint16_t mask) { KDBEFindNext(from, visit, mask); }

void KDBELockForRead(CServer* server) {
    if (server) server->LockForRead();
}
void KDBELockForWrite(CServer* server) {
    if (server) server->LockForWrite();
}
void KDBEUnlock(CServer* server) {
    if (server) server->Unlock();
}
void KDBELockForRead(CStdNode* node) { KDBELockForRead(KDBEGetServer(node)); }
void KDBELockForWrite(CStdNode* node) { KDBELockForWrite(KDBEGetServer(node)); }
// Looks up the list anew. If the node may leave its list while that is locked, unlock through the
// list instead.
void KDBEUnlock(CStdNode* node) { KDBEUnlock(KDBEGetServer(node)); }

void* KDBEAlloc(size_t size) { return std::malloc(size); }
// Only for blocks from KDBEAlloc(), which come from malloc().
void KDBEFree(void* block) { std::free(block); }
