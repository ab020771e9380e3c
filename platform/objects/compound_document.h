// An open compound file: its tree of storages, the layers of uncommitted changes, and the place where it is saved.
#pragma once

#include <mutex>

#include "platform/objects/compound_node.h"
#include "platform/objects/unknown.h"

// Writes a whole compound file. Each save replaces the previous content.
class CompoundTarget {
public:
    virtual ~CompoundTarget() = default;
    virtual HRESULT save(const CompoundNode& root) = 0;
    // Reads the saved file, so that the tree needn't keep its content in memory; null: the tree keeps it.
    virtual std::shared_ptr<ByteStore> saved() = 0;
    virtual std::string name() const { return {}; }
};

HRESULT lockFileTarget(const std::string& path, bool deleteAtEnd, std::unique_ptr<CompoundTarget>& out);
std::unique_ptr<CompoundTarget> lockBytesTarget(ILockBytes* bytes);

// A layer of changes. The lowest one belongs to the file. Each transacted storage adds a layer with a copy of its part
// of the tree, which replaces the original on Commit(). All layers of a file share one lock.
class CompoundLayer {
public:
    static std::shared_ptr<CompoundLayer> forFile(std::shared_ptr<CompoundNode> root,
                                                  std::unique_ptr<CompoundTarget> target, bool transacted);
    static std::shared_ptr<CompoundLayer> above(std::shared_ptr<CompoundLayer> lower,
                                                std::shared_ptr<CompoundNode> original);

    HRESULT commit();
    void revert();
    void close(); // called when the layer's own storage is released: saves unless the file is transacted
    void setChanged() { changed = true; }
    bool isClosed() const { return closed || (lower && lower->isClosed()); }
    std::string fileName() const { return target ? target->name() : std::string(); }

    std::shared_ptr<std::recursive_mutex> lock;
    std::shared_ptr<CompoundNode> root;

private:
    HRESULT saveFile();

    std::shared_ptr<CompoundLayer> lower;   // null for the lowest layer
    std::shared_ptr<CompoundNode> original; // the last committed state; null if changes don't need Commit()
    std::unique_ptr<CompoundTarget> target; // null: read-only, or never saved
    bool changed = false, closed = false;
};
