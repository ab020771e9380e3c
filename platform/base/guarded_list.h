// A doubly linked list that may change while it is being iterated. Removing a node then only marks it; iterations skip
// marked nodes, and the last iteration to end unlinks them. Not for several threads at once.
#pragma once

#include <cstddef>
#include <utility>

template <typename T>
class CFlagList {
public:
    struct Node {
        T item;
        Node* previous = nullptr;
        Node* next = nullptr;
        bool removed = false;
    };

    CFlagList() = default;
    CFlagList(const CFlagList&) = delete;
    CFlagList& operator=(const CFlagList&) = delete;
    ~CFlagList() {
        for (Node* node = head; node;)
            delete std::exchange(node, node->next);
    }

    // These skip the nodes that are marked as removed.
    Node* GetFirst() const { return live(head, &Node::next); }
    Node* GetNext(const Node* node) const { return live(node->next, &Node::next); }
    Node* GetLast() const { return live(tail, &Node::previous); }
    Node* GetPrevious(const Node* node) const { return live(node->previous, &Node::previous); }
    bool empty() const { return count == 0; }
    size_t size() const { return count; }

    // Inserts after the node (null: at the front) or before it (null: at the end).
    Node* InsertAt(Node* node, bool after, T item) {
        Node* previous = after ? node : node ? node->previous : tail;
        Node* next = previous ? previous->next : head;
        Node* added = new Node{std::move(item), previous, next};
        (previous ? previous->next : head) = added;
        (next ? next->previous : tail) = added;
        ++count;
        return added;
    }
    Node* append(T item) { return InsertAt(nullptr, false, std::move(item)); }

    void remove(Node* node) {
        if (!node || node->removed) return;
        --count;
        node->removed = true;
        if (walks > 0)
            pending = true;
        else
            unlink(node);
    }
    void RemoveAll() {
        Walk walk(*this);
        for (Node* node = GetFirst(); node; node = GetNext(node))
            remove(node);
    }
    Node* find(const T& item) const {
        Node* node = GetFirst();
        while (node && !(node->item == item))
            node = GetNext(node);
        return node;
    }

    // While it exists, no node is unlinked. May be nested.
    class Walk {
    public:
        explicit Walk(CFlagList& list)
            : list(list) {
            ++list.walks;
        }
        ~Walk() {
            if (--list.walks == 0 && std::exchange(list.pending, false)) list.sweep();
        }
        Walk(const Walk&) = delete;
        Walk& operator=(const Walk&) = delete;

    private:
        CFlagList& list;
    };

    // Calls the function for each item that is still in the list when its turn comes, including those that are added
    // further back meanwhile.
    template <typename Function>
    void forEach(Function function) {
        Walk walk(*this);
        for (Node* node = GetFirst(); node; node = GetNext(node))
            function(node->item);
    }

private:
    static Node* live(Node* node, Node* Node::*direction) {
        while (node && node->removed)
            node = node->*direction;
        return node;
    }
    void unlink(Node* node) {
        (node->previous ? node->previous->next : head) = node->next;
        (node->next ? node->next->previous : tail) = node->previous;
        delete node;
    }
    void sweep() {
        for (Node* node = head; node;) {
            Node* current = std::exchange(node, node->next);
            if (current->removed) unlink(current);
        }
    }

    Node* head = nullptr;
    Node* tail = nullptr;
    size_t count = 0;
    int walks = 0;
    bool pending = false;
};
