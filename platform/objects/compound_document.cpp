/*
 * Commits, reverts and saves trees of storages in layers. The lowest layer has the tree of a file
 * and writes it through its target; a layer above works on a copy of one node of the layer below.
 * A commit there copies the tree one layer down and marks that layer as changed, so the changes
 * reach the file only when the lowest layer saves. The original is a snapshot in a transacted file
 * layer, but in a layer above it is the node of the lower layer itself.
 */
#include "platform/objects/compound_document.h"

#include "platform/objects/compound_reader.h"

namespace {
// To be called after a save: the bytes of the streams are now read from the new file, which frees the memory and the
// old file.
void readFrom(CompoundNode& tree, const CompoundNode& saved) {
    for (const auto& child : tree.children) {
        const CompoundNode* twin = saved.find(child->name);
        if (!twin || twin->isStorage != child->isStorage) continue;
        if (child->isStorage)
            readFrom(*child, *twin);
        else
            child->content = twin->content;
    }
}

// Keeps the node itself, since storage objects refer to it.
void replaceContent(CompoundNode& node, const CompoundNode& with) {
    // Layers that were opened on the old children can no longer commit: they get STG_E_REVERTED.
    for (const auto& child : node.children)
        child->markRemoved();
    node.children = with.copy()->children;
    node.classId = with.classId;
    node.stateBits = with.stateBits;
    node.modified = with.modified;
}
} // namespace

std::shared_ptr<CompoundLayer> CompoundLayer::forFile(std::shared_ptr<CompoundNode> root,
                                                      std::unique_ptr<CompoundTarget> target, bool transacted) {
    auto layer = std::make_shared<CompoundLayer>();
    layer->lock = std::make_shared<std::recursive_mutex>();
    // Without this copy, revert() does nothing and close() saves the changes.
    if (transacted) layer->original = root->copy();
    layer->root = std::move(root);
    layer->target = std::move(target);
    return layer;
}

std::shared_ptr<CompoundLayer> CompoundLayer::above(std::shared_ptr<CompoundLayer> lower,
                                                    std::shared_ptr<CompoundNode> original) {
    auto layer = std::make_shared<CompoundLayer>();
    layer->lock = lower->lock;
    layer->root = original->copy();
    layer->lower = std::move(lower);
    layer->original = std::move(original);
    return layer;
}

HRESULT CompoundLayer::commit() {
    if (isClosed() || (lower && original->removed)) return STG_E_REVERTED;
    if (!changed) return S_OK;
    if (lower) {
        replaceContent(*original, *root);
        lower->setChanged();
    } else {
        // After a failure the layer still counts as changed, so the commit can be tried again.
        if (HRESULT result = saveFile(); FAILED(result)) return result;
        if (original) original = root->copy();
    }
    changed = false;
    return S_OK;
}

void CompoundLayer::revert() {
    if (!original) return;
    replaceContent(*root, *original);
    changed = false;
}

void CompoundLayer::close() {
    // Changes of a transacted layer that weren't committed aren't saved here.
    if (!original && changed && !closed) saveFile();
    closed = true;
    target.reset();
}

HRESULT CompoundLayer::saveFile() {
    if (!target) return S_OK;
    if (HRESULT result = target->save(*root); FAILED(result)) return result;
    std::shared_ptr<CompoundNode> saved;
    // The save counts as successful even if the file can't be read back; the tree then keeps the
    // content it has.
    if (auto store = target->saved(); store && SUCCEEDED(readCompoundFile(store, saved))) readFrom(*root, *saved);
    return S_OK;
}
