// What callers do with node lists. A null list or node is answered with null or ignored.
#pragma once

#include <functional>

#include "drawing/services/node_list.h"

#pragma GCC visibility push(default)

CStdServer* KDBECreateServer(bool fastIndex); // with one reference, for KDBEDestroyServer
void KDBEDestroyServer(CServer* server);

CStdNode* KDBEGetFirstNode(CServer* server);
CStdNode* KDBEGetLastNode(CServer* server);
CStdNode* KDBEGetNextNode(CStdNode* node);
CStdNode* KDBEGetPrevNode(CStdNode* node);
uint32_t KDBEGetCount(CServer* server);
CServer* KDBEGetServer(CStdNode* node);
CObjBase* KDBEGetData(CStdNode* node);

// The node takes over the caller's reference to the object. Flags ask for kinds of nodes that don't exist: null.
CStdNode* KDBECreateNode(CObjBase* object, uint32_t flags = 0);
void KDBEDestroyNode(CStdNode* node);
CStdNode* KDBECreateLinkNode(CStdNode* node); // there are no link nodes: null
CStdNode* KDBEGetLinkNode(CStdNode* node);    // the node itself

void KDBESetLabel(CStdNode* node, const char* text); // null: none
const char* KDBEGetLabel(CStdNode* node);
CStdNode* KDBEFindFirstLabeled(CServer* server, std::string_view text);
CStdNode* KDBEFindNextLabeled(CServer* server, CStdNode* after, std::string_view text);

uint16_t KDBEGetUserFlags(CStdNode* node);
void KDBESetUserFlags(CStdNode* node, uint16_t mask);
void KDBEResetUserFlags(CStdNode* node, uint16_t mask);

CStdNode* KDBEAddToEnd(CServer* server, CStdNode* node);
CStdNode* KDBEAddToBegin(CServer* server, CStdNode* node);
CStdNode* KDBEAddAfter(CServer* server, CStdNode* after, CStdNode* node);   // null: at the head
CStdNode* KDBEAddBefore(CServer* server, CStdNode* before, CStdNode* node); // null: at the end
void moveBehind(CStdNode* node, CStdNode* after);                           // in its list; null: to the front
void KDBESwapNodes(CStdNode* a, CStdNode* b);                               // of one list
void KDBEToEnd(CStdNode* node);
void KDBEToBegin(CStdNode* node);
void KDBEMoveForward(CStdNode* node); // one place towards the end
void KDBEMoveBackward(CStdNode* node);

// Delete ends the list's reference, and with it the object's unless others hold it. Remove hands the node out.
void KDBEDelete(CStdNode* node);
void KDBEDelete(CServer* server, const CObjBase* object);
CStdNode* KDBERemove(CStdNode* node);
CStdNode* KDBERemove(CServer* server, const CObjBase* object);

CStdNode* KDBEFindNode(CServer* server, const CObjBase* object);
CStdNode* KDBEGetNode(CServer* server, uint64_t index); // modulo 2^32
CStdNode* KDBEGetNode(CServer* server, CStdNode* from, int64_t offset);
CStdNode* KDBEGetNode(CServer* server, uint64_t base, int64_t offset);
uint64_t KDBEGetAbsIndex(CServer* server, CStdNode* node);               // CServer::noIndex when it isn't there
uint64_t KDBEGetRelIndex(CServer* server, CStdNode* from, CStdNode* to); // how far "to" lies behind "from"
void KDBESetFastIndex(CServer* server, bool enable);
void KDBECreateFastIndex(CServer* server);

// Walks visit the nodes whose user flags share a bit with the mask; 0 = all. They may delete
// the node that they visit, or those behind it.
using NodeVisitor = std::function<int(CStdNode* node)>; // not 0 = stop here
void KDBEForEach(CServer* server, const NodeVisitor& visit, uint16_t mask = 0);
void KDBEForEach(CStdNode* from, const NodeVisitor& visit, uint16_t mask = 0);
CStdNode* KDBEFindFirst(CServer* server, const NodeVisitor& matches, uint16_t mask = 0);
CStdNode* KDBEFindNext(CStdNode* from, const NodeVisitor& matches, uint16_t mask = 0); // begins with the node itself

void KDBELockForRead(CServer* server);
void KDBELockForWrite(CServer* server);
void KDBEUnlock(CServer* server);
void KDBELockForRead(CStdNode* node); // the node's list
void KDBELockForWrite(CStdNode* node);
void KDBEUnlock(CStdNode* node);

void* KDBEAlloc(size_t size);
void KDBEFree(void* block);

#pragma GCC visibility pop
