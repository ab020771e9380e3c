/*
 * Keeps nodes in a doubly linked list and, on request, also in a vector that makes lookup by
 * position immediate. The links are changed first and the vector follows, with later nodes
 * renumbered, so an indexed edit takes time in proportion to the nodes behind it. Without the
 * vector, positions are found by walking the links.
 */
#include "drawing/services/node_list.h"

CStdServer::~CStdServer() {
    // Without the index, emptying the list from the head doesn't shift and renumber the remaining
    // nodes for each one.
    indexed = false;
    while (first)
        Detach(first)->Release();
}

CStdNode* CStdServer::Attach(CStdNode* node, CStdNode* after) {
    if (!node || node->list) return nullptr;
    // `after` must be in this list, since its links and position are used as they stand.
    node->preceding = after;
    node->following = after ? after->following : first;
    (after ? after->following : first) = node;
    (node->following ? node->following->preceding : last) = node;
    node->list = this;
    ++count;
    if (indexed) {
        const uint32_t position = after ? after->position + 1 : 0;
        index.insert(index.begin() + position, node);
        renumber(position);
    }
    return node;
}

CStdNode* CStdServer::Detach(CStdNode* node) {
    if (!node || node->list != this) return nullptr;
    (node->preceding ? node->preceding->following : first) = node->following;
    (node->following ? node->following->preceding : last) = node->preceding;
    node->list = nullptr;
    node->preceding = node->following = nullptr;
    --count;
    if (indexed) {
        index.erase(index.begin() + node->position);
        // The detached node keeps its old position, where its follower now stands: after removing
        // 1 of 0, 1, 2, numbering restarts at 1.
        renumber(node->position);
    }
    return node;
}

CStdNode* CStdServer::FindNode(const CObjBase* object) {
    CStdNode* node = first;
    while (node && node->data() != object)
        node = node->following;
    return node;
}

void CStdServer::EnableFastIndex(bool enable) {
    if (indexed == enable) return;
    indexed = enable;
    CreateFastIndex();
}

void CStdServer::CreateFastIndex() {
    index.clear();
    if (!indexed) return index.shrink_to_fit();
    index.reserve(count);
    for (CStdNode* node = first; node; node = node->following)
        index.push_back(node);
    renumber(0);
}

void CStdServer::renumber(uint32_t from) {
    for (uint32_t i = from; i < index.size(); ++i)
        index[i]->position = i;
}

CStdNode* CStdServer::GetNode(uint32_t position) {
    if (position >= count) return nullptr;
    if (indexed) return index[position];
    CStdNode* node = first;
    while (position-- > 0)
        node = node->following;
    return node;
}

uint32_t CStdServer::GetAbsIndex(const CStdNode* node) {
    if (!node || node->list != this) return noIndex;
    if (indexed) return node->position;
    uint32_t position = 0;
    while ((node = node->preceding))
        ++position;
    return position;
}
