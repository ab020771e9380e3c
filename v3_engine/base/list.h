// Ordered lists of objects: the pages of a document, its layers, the objects on them, the colours of a palette. Each
// object is held by a node, which has its name and tags and stays the same when the object is replaced.
#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

template <typename Object>
class CV3List;

// Owned by its list, and by all that must find it again: groups, undo records, callers from outside.
template <typename Object>
class CV3Node : public std::enable_shared_from_this<CV3Node<Object>> {
public:
    enum Tags : uint16_t { selected = 1 };

    explicit CV3Node(std::shared_ptr<Object> object)
        : object(std::move(object)) {}

    std::shared_ptr<Object> object; // never null
    std::string name;
    uint16_t tags = 0;

    Object* operator->() const { return object.get(); }
    CV3List<Object>* GetList() const { return list; } // null if it is in no list
    CV3Node* GetNext() const { return list ? list->GetAt(list->IndexOf(*this) + 1) : nullptr; }
    CV3Node* GetPrev() const { return list ? list->GetAt(list->IndexOf(*this) - 1) : nullptr; }

private:
    friend CV3List<Object>;
    CV3List<Object>* list = nullptr;
    mutable std::atomic<size_t> place = 0; // its index or one near it; a cache that several threads may update
};

template <typename Object>
class CV3List {
public:
    using Node = CV3Node<Object>;
    using NodePtr = std::shared_ptr<Node>;

    CV3List() = default;
    CV3List(const CV3List&) = delete;
    CV3List& operator=(const CV3List&) = delete;
    ~CV3List() { Clear(); }

    // Iterates over the nodes. To insert or remove nodes meanwhile, iterate over the copy that GetNodes() returns.
    auto begin() const { return nodes.begin(); }
    auto end() const { return nodes.end(); }
    std::vector<NodePtr> GetNodes() const { return nodes; }

    size_t GetCount() const { return nodes.size(); }
    bool IsEmpty() const { return nodes.empty(); }
    Node* GetFirst() const { return GetAt(0); }
    Node* GetLast() const { return GetAt(nodes.size() - 1); }
    Node* GetAt(size_t index) const { return index < nodes.size() ? nodes[index].get() : nullptr; }
    // The node must be in this list.
    size_t IndexOf(const Node& node) const {
        size_t below = std::min(node.place.load(), nodes.size() - 1), above = below;
        while (nodes[below].get() != &node && nodes[above].get() != &node) {
            if (below > 0) --below;
            if (above + 1 < nodes.size()) ++above;
        }
        return node.place = nodes[below].get() == &node ? below : above;
    }
    Node* FindObject(const Object* object) const {
        return find([&](const Node& node) { return node.object.get() == object; });
    }
    Node* FindByName(std::string_view name) const {
        return find([&](const Node& node) { return node.name == name; });
    }

    Node& Insert(size_t index, NodePtr node) { // the node must be in no list
        node->list = this;
        node->place = index;
        return **nodes.insert(nodes.begin() + ptrdiff_t(index), std::move(node));
    }
    Node& Append(NodePtr node) { return Insert(nodes.size(), std::move(node)); }
    Node& Append(std::shared_ptr<Object> object) { return Append(std::make_shared<Node>(std::move(object))); }
    Node& InsertAfter(Node& after, NodePtr node) { return Insert(IndexOf(after) + 1, std::move(node)); }
    Node& InsertBefore(Node& before, NodePtr node) { return Insert(IndexOf(before), std::move(node)); }

    NodePtr Remove(Node& node) {
        const auto at = nodes.begin() + ptrdiff_t(IndexOf(node));
        NodePtr removed = std::move(*at);
        nodes.erase(at);
        removed->list = nullptr;
        return removed;
    }
    void Clear() {
        for (const NodePtr& node : nodes)
            node->list = nullptr;
        nodes.clear();
    }

private:
    template <typename Test>
    Node* find(const Test& test) const {
        const auto found = std::ranges::find_if(nodes, [&](const NodePtr& node) { return test(*node); });
        return found == nodes.end() ? nullptr : found->get();
    }
    std::vector<NodePtr> nodes;
};
