// Functions for node lists. If a list or node is null, they return null or do nothing.
#pragma once

#include <functional>

#include "drawing/services/node_list.h"

#pragma GCC visibility push(default)

CStdServer* KDBECreateServer(bool fastIndex); // free it with KDBEDestroyServer()
void KDBEDestroyServer(CServer* server);

CStdNode* KDBEGetFirstNode(CServer* server);
CStdNode* KDBEGetLastNode(CServer* server);
CStdNode* KDBEGetNextNode(CStdNode* node);
CStdNode* KDBEGetPrevNode(CStdNode* node);
uint32_t KDBEGetCount(CServer* server);
CServer* KDBEGetServer(CStdNode* node);
CObjBase* KDBEGetData(CStdNode* node);

// Takes over the caller's reference to the object. Returns null if `flags` isn't 0, since there are no other kinds of
// nodes.
CStdNode* KDBECreateNode(CObjBase* object, uint32_t flags = 0);
void KDBEDestroyNode(CStdNode* node);
CStdNode* KDBECreateLinkNode(CStdNode* node); // returns null, as link nodes aren't supported
CStdNode* KDBEGetLinkNode(CStdNode* node);    // returns the node itself

void KDBESetLabel(CStdNode* node, const char* text); // null removes it
const char* KDBEGetLabel(CStdNode* node);
CStdNode* KDBEFindFirstLabeled(CServer* server, std::string_view text);
CStdNode* KDBEFindNextLabeled(CServer* server, CStdNode* after, std::string_view text);

uint16_t KDBEGetUserFlags(CStdNode* node);
void KDBESetUserFlags(CStdNode* node, uint16_t mask);
void KDBEResetUserFlags(CStdNode* node, uint16_t mask);

CStdNode* KDBEAddToEnd(CServer* server, CStdNode* node);
CStdNode* KDBEAddToBegin(CServer* server, CStdNode* node);
CStdNode* KDBEAddAfter(CServer* server, CStdNode* after, CStdNode* node);   // null: inserts at the head
CStdNode* KDBEAddBefore(CServer* server, CStdNode* before, CStdNode* node); // null: appends
void moveBehind(CStdNode* node, CStdNode* after);                           // within its list; null: to the head
void KDBESwapNodes(CStdNode* a, CStdNode* b);                               // both must be in the same list
void KDBEToEnd(CStdNode* node);
void KDBEToBegin(CStdNode* node);
void KDBEMoveForward(CStdNode* node); // by one position towards the end
void KDBEMoveBackward(CStdNode* node);

// KDBEDelete() releases the node and thereby its object, unless there are other references. KDBERemove() returns the
// node.
void KDBEDelete(CStdNode* node);
void KDBEDelete(CServer* server, const CObjBase* object);
CStdNode* KDBERemove(CStdNode* node);
CStdNode* KDBERemove(CServer* server, const CObjBase* object);

CStdNode* KDBEFindNode(CServer* server, const CObjBase* object);
CStdNode* KDBEGetNode(CServer* server, uint64_t index); // uses only the lower 32 bits of the index
CStdNode* KDBEGetNode(CServer* server, CStdNode* from, int64_t offset);
CStdNode* KDBEGetNode(CServer* server, uint64_t base, int64_t offset);
uint64_t KDBEGetAbsIndex(CServer* server, CStdNode* node);               // CServer::noIndex if it isn't in the list
uint64_t KDBEGetRelIndex(CServer* server, CStdNode* from, CStdNode* to); // the distance from `from` to `to`
void KDBESetFastIndex(CServer* server, bool enable);
void KDBECreateFastIndex(CServer* server);

// Enumerations visit nodes whose user flags have a bit in common with the mask; 0 stands for all nodes. The visitor may
// delete the node that it visits, and those after it.
using NodeVisitor = std::function<int(CStdNode* node)>; // other results than 0 stop
void KDBEForEach(CServer* server, const NodeVisitor& visit, uint16_t mask = 0);
void KDBEForEach(CStdNode* from, const NodeVisitor& visit, uint16_t mask = 0);
CStdNode* KDBEFindFirst(CServer* server, const NodeVisitor& matches, uint16_t mask = 0);
CStdNode* KDBEFindNext(CStdNode* from, const NodeVisitor& matches, uint16_t mask = 0); // starts with `from` itself

void KDBELockForRead(CServer* server);
void KDBELockForWrite(CServer* server);
void KDBEUnlock(CServer* server);
void KDBELockForRead(CStdNode* node); // locks the node's list
void KDBELockForWrite(CStdNode* node);
void KDBEUnlock(CStdNode* node);

void* KDBEAlloc(size_t size);
void KDBEFree(void* block);

#pragma GCC visibility pop
