// A position in a node list, with all operations of the list.
#pragma once

#include "drawing/services/node_calls.h"

#pragma GCC visibility push(default)

// Combines a list with a current position and passes both on to the node functions. Stepping past
// either end makes the position null, and further steps keep it null until it is set anew. The
// position and the stored one are plain pointers, which only Delete() and Remove() of this
// iterator look after. If a node is deleted in another way, neither may point to it.
class CIterator {
public:
    explicit CIterator(CServer* server); // starts at the first node
    CIterator(const CIterator&) = delete;
    CIterator& operator=(const CIterator&) = delete;
    virtual ~CIterator(); // releases its locks

    void LockForRead();
    void LockForWrite();
    void Unlock();
    bool IsLocked() const { return locks > 0; }

    CStdNode* FirstPos() { return position = KDBEGetFirstNode(server); }
    CStdNode* SetFirstPos() { return FirstPos(); }
    CStdNode* LastPos() { return position = KDBEGetLastNode(server); }
    CStdNode* SetLastPos() { return LastPos(); }
    CStdNode* NextPos() { return position = KDBEGetNextNode(position); }
    CStdNode* PrevPos() { return position = KDBEGetPrevNode(position); }
    CStdNode* GetPos() const { return position; }
    CStdNode* GetPos(int offset) const { return KDBEGetNode(server, position, offset); }
    CStdNode* GetNode() const { return GetPos(); }
    CStdNode* GetNode(int offset) const { return GetPos(offset); }
    void SetPos(CStdNode* node) { position = node; }
    void StorePos() { stored = position; }
    // Without a stored position, the current one stays. Restoring doesn't clear the stored one, so
    // it can be repeated.
    void RestorePos() { position = stored ? stored : position; }

    // All return null at the end of the list.
    CObjBase* operator++() { return KDBEGetData(NextPos()); }
    CObjBase* operator--() { return KDBEGetData(PrevPos()); }
    // Returns the object at the old position and then steps, so a loop over it++ includes the
    // current node. It can't tell a node without an object from the end of the list.
    CObjBase* operator++(int);
    CObjBase* operator--(int);
    CObjBase* operator()() const { return KDBEGetData(position); }
    // Goes by index and not by links: at index 5, an offset of -2 gives the node at index 3.
    CObjBase* operator[](int offset) const { return position ? KDBEGetData(GetPos(offset)) : nullptr; }

    CServer* GetServer() const { return server; }
    uint64_t GetCount() const { return KDBEGetCount(server); }
    // Relative to the current position and unsigned: from index 2, the node at 5 gives 3, while
    // the node at 0 gives 2^64 - 2, which is -2 when converted to int64_t.
    uint64_t GetIndex(CStdNode* node) const { return KDBEGetRelIndex(server, position, node); }
    uint64_t GetIndex(const CObjBase* object) const { return GetIndex(KDBEFindNode(server, object)); }
    void CreateFastIndex() { KDBECreateFastIndex(server); }
    void SetFastIndex(bool enable) { KDBESetFastIndex(server, enable); }

    CStdNode* CreateNode(CObjBase* object) { return KDBECreateNode(object); }
    CStdNode* CreateLinkNode(CStdNode* node) { return KDBECreateLinkNode(node); }

    // The added node becomes the current position.
    CStdNode* AddToEnd(CStdNode* node) { return position = KDBEAddToEnd(server, node); }
    CStdNode* AddToBegin(CStdNode* node) { return position = KDBEAddToBegin(server, node); }
    // At a null position this inserts at the head, whereas AddBefore() appends.
    CStdNode* AddAfter(CStdNode* node) { return AddAfterNode(position, node); }
    CStdNode* AddBefore(CStdNode* node) { return AddBeforeNode(position, node); }
    // If the list functions return null, the current position is lost as well.
    CStdNode* AddAfterNode(CStdNode* after, CStdNode* node) { return position = KDBEAddAfter(server, after, node); }
    CStdNode* AddBeforeNode(CStdNode* before, CStdNode* node) { return position = KDBEAddBefore(server, before, node); }

    // Moving nodes doesn't change the position: it stays with its node, wherever that goes.
    void SwapNodes(CStdNode* a, CStdNode* b) { KDBESwapNodes(a, b); }
    void SwapNode(CStdNode* other) { KDBESwapNodes(position, other); }
    void ToEnd() { KDBEToEnd(position); }
    void ToEnd(CStdNode* node) { KDBEToEnd(node); }
    void ToBegin() { KDBEToBegin(position); }
    void ToBegin(CStdNode* node) { KDBEToBegin(node); }
    void MoveForward() { KDBEMoveForward(position); }
    void MoveForward(CStdNode* node) { KDBEMoveForward(node); }
    void MoveBackward() { KDBEMoveBackward(position); }
    void MoveBackward(CStdNode* node) { KDBEMoveBackward(node); }

    // If the node at the current position is deleted, the position moves to the next remaining node.
    void Delete() { Delete(position); }
    void Delete(CStdNode* node);
    // An object that isn't found gives a null node, for which nothing happens.
    void Delete(const CObjBase* object) { Delete(KDBEFindNode(server, object)); }
    CStdNode* Remove() { return Remove(position); }
    CStdNode* Remove(CStdNode* node);
    CStdNode* Remove(const CObjBase* object) { return Remove(KDBEFindNode(server, object)); }

    void SetFlags(uint16_t mask) { KDBESetUserFlags(position, mask); }
    void ResetFlags(uint16_t mask) { KDBEResetUserFlags(position, mask); }
    uint16_t GetFlags() const { return KDBEGetUserFlags(position); }

    void ForEach(const NodeVisitor& visit, uint16_t mask = 0) { KDBEForEach(server, visit, mask); }
    // A null `from` stands for the whole list here, but FindNext() finds nothing in that case.
    void ForEach(CStdNode* from, const NodeVisitor& visit, uint16_t mask = 0) {
        KDBEForEach(from ? from : KDBEGetFirstNode(server), visit, mask);
    }
    CStdNode* FindFirst(const NodeVisitor& matches, uint16_t mask = 0) { return KDBEFindFirst(server, matches, mask); }
    // To continue after a hit, pass the node that follows it, or the same one is found again. The
    // position isn't moved to the hit.
    CStdNode* FindNext(CStdNode* from, const NodeVisitor& matches, uint16_t mask = 0) {
        return KDBEFindNext(from, matches, mask);
    }

private:
    void leave(const CStdNode* node);

    // Not a counted reference: the list must outlive the iterator, whose destructor may still
    // unlock it.
    CServer* const server;
    CStdNode* position = nullptr;
    CStdNode* stored = nullptr;
    // Number of read and write locks still to be released. They are counted without a list too, so
    // that calls stay balanced.
    int locks = 0;
};

#pragma GCC visibility pop
