// An open compound file: its tree, the layers of changes that wait for a commit, and the place where it is saved.
#pragma once

#include <mutex>

#include "platform/objects/compound_node.h"
#include "platform/objects/unknown.h"

// Where a whole compound file goes. Each save replaces the former content.
class CompoundTarget {
public:
    virtual ~CompoundTarget() = default;
    virtual HRESULT save(const CompoundNode& root) = 0;
    virtual std::shared_ptr<ByteStore> saved() = 0; // to read the content from; null: the tree keeps its own
    virtual std::string name() const { return {}; }
};

HRESULT lockFileTarget(const std::string& path, bool deleteAtEnd, std::unique_ptr<CompoundTarget>& out);
std::unique_ptr<CompoundTarget> lockBytesTarget(ILockBytes* bytes);

// One layer of changes. The lowest one belongs to the file, each transacted storage adds its own: a copy of its part of
// the tree, which replaces the original when it is committed. All layers of a file share one lock.
class CompoundLayer {
public:
    static std::shared_ptr<CompoundLayer> forFile(std::shared_ptr<CompoundNode> root,
                                                  std::unique_ptr<CompoundTarget> target, bool transacted);
    static std::shared_ptr<CompoundLayer> above(std::shared_ptr<CompoundLayer> lower,
                                                std::shared_ptr<CompoundNode> original);

    HRESULT commit();
    void revert();
    void close(); // the layer's own storage is released: saves what is not transacted
    void setChanged() { changed = true; }
    bool isClosed() const { return closed || (lower && lower->isClosed()); }
    std::string fileName() const { return target ? target->name() : std::string(); }

    std::shared_ptr<std::recursive_mutex> lock;
    std::shared_ptr<CompoundNode> root;

private:
    HRESULT saveFile();

    std::shared_ptr<CompoundLayer> lower;   // null: the file's own layer
    std::shared_ptr<CompoundNode> original; // as it was committed last; null when changes need no commit
    std::unique_ptr<CompoundTarget> target; // null: read only or never saved
    bool changed = false, closed = false;
};
