// The lists in documents: pages, layers, objects, palettes and colours. A node owns a reference to its object. Nodes
// are counted too: a holder of a node can check later whether it is still in a list.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "drawing/services/object_base.h"

#pragma GCC visibility push(default)

class CServer;

class CStdNode : public CObjBase {
public:
    explicit CStdNode(CObjBase* object) // takes over the caller's reference
        : object(Holder<CObjBase>::take(object)) {}
    CStdNode(const CStdNode&) = delete;

    CObjBase* data() const { return object.get(); }
    CServer* server() const { return list; } // null while detached
    bool isAttached() const { return list; }
    CStdNode* next() const { return following; }
    CStdNode* previous() const { return preceding; }

    std::unique_ptr<std::string> label;
    uint16_t userFlags = 0;

private:
    friend class CStdServer;
    Holder<CObjBase> object;
    CServer* list = nullptr;
    CStdNode* preceding = nullptr;
    CStdNode* following = nullptr;
    uint32_t position = 0; // index in the list while that is indexed
};

class CServer : public CObjBase {
public:
    virtual CStdNode* GetFirst() = 0;
    virtual CStdNode* GetLast() = 0;
    virtual CStdNode* GetPrev(CStdNode* node) = 0;
    virtual CStdNode* GetNext(CStdNode* node) = 0;
    // `node` must be detached; `after` null: inserts at the head.
    virtual CStdNode* Attach(CStdNode* node, CStdNode* after) = 0;
    virtual CStdNode* Detach(CStdNode* node) = 0; // the caller owns the reference afterwards
    virtual CStdNode* FindNode(const CObjBase* object) = 0;
    virtual void EnableFastIndex(bool enable) = 0;
    virtual void CreateFastIndex() = 0;
    virtual CStdNode* GetNode(uint32_t index) = 0; // null if there is none
    virtual uint32_t GetAbsIndex(const CStdNode* node) = 0;
    virtual uint32_t GetCount() const = 0;
    // These locks only keep the list alive. To keep drawing threads away, use the DatabaseLock of the document's views.
    virtual void LockForRead() = 0;
    virtual void LockForWrite() = 0;
    virtual void Unlock() = 0;

    static constexpr uint32_t noIndex = 0xFFFFFFFF;
};

class CStdServer : public CServer {
public:
    CStdServer() = default;
    CStdServer(const CStdServer&) = delete;
    ~CStdServer() override;

    CStdNode* GetFirst() override { return first; }
    CStdNode* GetLast() override { return last; }
    CStdNode* GetPrev(CStdNode* node) override { return node ? node->preceding : nullptr; }
    CStdNode* GetNext(CStdNode* node) override { return node ? node->following : nullptr; }
    CStdNode* Attach(CStdNode* node, CStdNode* after) override;
    CStdNode* Detach(CStdNode* node) override;
    CStdNode* FindNode(const CObjBase* object) override;
    void EnableFastIndex(bool enable) override; // finds positions in constant time
    void CreateFastIndex() override;
    CStdNode* GetNode(uint32_t index) override;
    uint32_t GetAbsIndex(const CStdNode* node) override;
    uint32_t GetCount() const override { return count; }
    void LockForRead() override { AddRef(); }
    void LockForWrite() override { AddRef(); }
    void Unlock() override { Release(); }

private:
    void renumber(uint32_t from);

    CStdNode* first = nullptr;
    CStdNode* last = nullptr;
    uint32_t count = 0;
    bool indexed = false;
    std::vector<CStdNode*> index; // all nodes in order, if `indexed`
};

#pragma GCC visibility pop
