/*
 * Implements storages and streams as objects on top of the nodes of a layer. Creating and opening
 * elements goes through element(), which takes the lock, obtains a node from create() or open()
 * and wraps it in a storage or a NodeStore. Changes are made directly in the tree of the layer and
 * reported with setChanged(); saving, committing and reverting are left to the layer. Objects keep
 * their node and layer alive, so before a change they check whether the node was deleted or the
 * layer closed.
 */
#include "platform/objects/compound_storage.h"

#include <algorithm>

#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/objects/component.h"
#include "platform/objects/compound_format.h"
#include "platform/objects/snapshot_enumerator.h"

namespace {

using Lock = std::lock_guard<std::recursive_mutex>;
using Node = std::shared_ptr<CompoundNode>;

// STGM_READ is zero, so reading is the absence of both bits.
bool wantsToWrite(uint32_t mode) { return mode & (STGM_WRITE | STGM_READWRITE); }

HRESULT elementName(std::string_view name, std::u16string& out) {
    out = toUtf16(name);
    // A name has at most 31 units, since the directory entry needs the 32nd for the final zero.
    if (out.empty() || out.size() >= compound::nameUnits || name.find('\0') != name.npos ||
        out.find_first_of(u"/\\:!") != out.npos)
        return STG_E_INVALIDNAME;
    return S_OK;
}

// Accesses the bytes of a stream in a layer.
class NodeStore : public ByteStore {
public:
    NodeStore(std::shared_ptr<CompoundLayer> layer, Node node, bool writable)
        : layer(std::move(layer))
        , node(std::move(node))
        , writable(writable) {}

    HRESULT read(uint64_t offset, void* buffer, size_t count, size_t& done) override {
        Lock guard(*layer->lock);
        return node->content->read(offset, buffer, count, done);
    }
    HRESULT write(uint64_t offset, const void* bytes, size_t count) override {
        Lock guard(*layer->lock);
        const uint64_t end = offset + count;
        // The first comparison catches a sum that wrapped around; without it, a huge offset could
        // pass the limit.
        if (end < offset || end > compoundFileLimit) return STG_E_MEDIUMFULL;
        StreamContent* content = nullptr;
        // Must come before the copying, as it brings the bytes into memory and makes room. For 100
        // bytes, writing 20 at 90 resizes to 110, while writing 20 at 10 keeps 100.
        if (HRESULT result = change(content, std::max(end, node->content->size)); FAILED(result)) return result;
        std::copy_n(static_cast<const uint8_t*>(bytes), count, content->memory.begin() + ptrdiff_t(offset));
        return S_OK;
    }
    HRESULT setSize(uint64_t size) override {
        Lock guard(*layer->lock);
        if (size > compoundFileLimit) return STG_E_MEDIUMFULL;
        StreamContent* content = nullptr;
        return change(content, size);
    }
    uint64_t size() override {
        Lock guard(*layer->lock);
        return node->content->size;
    }
    void describe(STATSTG& status) override { status.name = fromUtf16(node->name); }

private:
    // Gives access to content that may be changed, with the memory already resized. The cheap
    // checks come first, because ownContent() may load the whole stream from the file. The size is
    // set only after the memory was resized, since read() trusts it as the bound of the memory.
    HRESULT change(StreamContent*& content, uint64_t size) {
        if (!writable) return STG_E_ACCESSDENIED;
        if (node->removed || layer->isClosed()) return STG_E_REVERTED;
        if (HRESULT result = node->ownContent(content); FAILED(result)) return result;
        if (!tryResize(content->memory, size_t(size))) return STG_E_INSUFFICIENTMEMORY;
        content->size = size;
        layer->setChanged();
        return S_OK;
    }

    const std::shared_ptr<CompoundLayer> layer;
    const Node node;
    const bool writable;
};

class CompoundStorage : public Component<IStorage> {
public:
    // The last initializer must use the members, as the parameters have been moved from by then.
    // It also relies on the order in which the fields are declared.
    CompoundStorage(std::shared_ptr<CompoundLayer> layer, Node node, bool writable)
        : layer(std::move(layer))
        , node(std::move(node))
        , writable(writable)
        , ownsLayer(this->node == this->layer->root) {}
    // Only the storage at the root of a layer closes it. Other objects that still use the layer
    // then get STG_E_REVERTED when they try to change something. The guard ends before the layer
    // field is released, so the mutex still exists when it is unlocked.
    ~CompoundStorage() override {
        if (!ownsLayer) return;
        Lock guard(*layer->lock);
        layer->close();
    }

    HRESULT CreateStream(std::string_view name, uint32_t mode, IStream** out) override {
        return element(&CompoundStorage::create, name, mode, out);
    }
    HRESULT OpenStream(std::string_view name, uint32_t mode, IStream** out) override {
        return element(&CompoundStorage::open, name, mode, out);
    }
    HRESULT CreateStorage(std::string_view name, uint32_t mode, IStorage** out) override {
        return element(&CompoundStorage::create, name, mode, out);
    }
    HRESULT OpenStorage(std::string_view name, uint32_t mode, IStorage** out) override {
        return element(&CompoundStorage::open, name, mode, out);
    }

    HRESULT CopyTo(IStorage* target) override {
        auto* to = dynamic_cast<CompoundStorage*>(target);
        if (!to) return target ? STG_E_INVALIDPARAMETER : STG_E_INVALIDPOINTER;
        Node copied; // copied first, so that a storage can be copied into itself
        {
            // This lock is released before the target's is taken. Two copies in opposite
            // directions between two files therefore can't block each other.
            Lock guard(*layer->lock);
            copied = node->copy();
        }
        Lock guard(*to->layer->lock);
        if (HRESULT result = to->mayChange(); FAILED(result)) return result;
        merge(*copied, *to->node);
        to->node->classId = copied->classId;
        to->changed();
        return S_OK;
    }

    HRESULT Commit(uint32_t) override {
        Lock guard(*layer->lock);
        // Without a layer of its own, a storage has nothing to commit: its changes are already in
        // the tree of the layer it shares, and they wait for the owner of that layer.
        return ownsLayer && writable ? layer->commit() : S_OK;
    }

    HRESULT Revert() override {
        Lock guard(*layer->lock);
        if (ownsLayer) layer->revert();
        return S_OK;
    }

    HRESULT EnumElements(IEnumSTATSTG** out) override {
        if (!out) return STG_E_INVALIDPOINTER;
        Lock guard(*layer->lock);
        // The list is complete before the lock is released, so later changes to the storage don't
        // affect an enumeration.
        std::vector<STATSTG> elements;
        for (const Node& child : node->children)
            elements.push_back(status(*child));
        *out = new SnapshotEnumerator<IEnumSTATSTG, STATSTG>(std::move(elements));
        return S_OK;
    }

    HRESULT DestroyElement(std::string_view name) override {
        Lock guard(*layer->lock);
        std::u16string wanted;
        if (HRESULT result = elementName(name, wanted); FAILED(result)) return result;
        if (HRESULT result = mayChange(); FAILED(result)) return result;
        // Objects that still use the element, or something below it, can read on, but their
        // changes fail because the nodes are marked as removed.
        if (!node->remove(wanted)) return STG_E_FILENOTFOUND;
        changed();
        return S_OK;
    }

    HRESULT SetClass(const CLSID& classId) override {
        Lock guard(*layer->lock);
        if (HRESULT result = mayChange(); FAILED(result)) return result;
        // Setting the same class again neither updates the time nor causes a save.
        if (node->classId == classId) return S_OK;
        node->classId = classId;
        changed();
        return S_OK;
    }

    HRESULT Stat(STATSTG* out, uint32_t flags) override {
        if (!out) return STG_E_INVALIDPOINTER;
        Lock guard(*layer->lock);
        *out = status(*node);
        // The file's name replaces the element name only for the storage that owns the layer, and
        // only if the target has a name.
        if (std::string file = layer->fileName(); ownsLayer && !file.empty()) out->name = std::move(file);
        if (flags & STATFLAG_NONAME) out->name.clear();
        return S_OK;
    }

private:
    HRESULT mayChange() const {
        if (!writable) return STG_E_ACCESSDENIED;
        return node->removed || layer->isClosed() ? STG_E_REVERTED : S_OK;
    }

    void changed() {
        node->modified = currentFileTime();
        layer->setChanged();
    }

    using Take = HRESULT (CompoundStorage::*)(std::string_view name, uint32_t mode, bool isStorage, Node& out);

    // Common path of the four methods that create or open an element. The requested interface
    // decides which kind of element is meant, and the method pointer whether it is made or looked
    // up. The output is cleared first, so it is null after a failure.
    template <typename Interface>
    HRESULT element(Take take, std::string_view name, uint32_t mode, Interface** out) {
        if (!out) return STG_E_INVALIDPOINTER;
        *out = nullptr;
        Lock guard(*layer->lock);
        constexpr bool isStorage = std::is_same_v<Interface, IStorage>;
        Node child;
        if (HRESULT result = (this->*take)(name, mode, isStorage, child); FAILED(result)) return result;
        // A new element can be written whatever the mode says, since create() has already required
        // a writable parent. An opened one follows its mode, and open() refuses writing below a
        // read-only storage.
        const bool childWritable = take == &CompoundStorage::create || wantsToWrite(mode);
        if constexpr (isStorage)
            *out = storageOn(std::move(child), mode, childWritable);
        else
            *out = newStream(std::make_shared<NodeStore>(layer, std::move(child), childWritable));
        return S_OK;
    }

    HRESULT create(std::string_view name, uint32_t mode, bool isStorage, Node& out) {
        std::u16string wanted;
        if (HRESULT result = elementName(name, wanted); FAILED(result)) return result;
        if (HRESULT result = mayChange(); FAILED(result)) return result;
        // With STGM_CREATE, add() below replaces an element of the same name, even one of the
        // other kind, and marks it as removed.
        if (!(mode & STGM_CREATE) && node->find(wanted)) return STG_E_FILEALREADYEXISTS;
        auto made = std::make_shared<CompoundNode>();
        made->name = std::move(wanted);
        made->isStorage = isStorage;
        // Only storages get times here. A stream starts with empty content without a source, so it
        // is read from memory from the beginning.
        if (isStorage)
            made->created = made->modified = currentFileTime();
        else
            made->content = std::make_shared<StreamContent>();
        node->add(made);
        changed();
        out = std::move(made);
        return S_OK;
    }

    HRESULT open(std::string_view name, uint32_t mode, bool isStorage, Node& out) {
        std::u16string wanted;
        if (HRESULT result = elementName(name, wanted); FAILED(result)) return result;
        if (wantsToWrite(mode) && !writable) return STG_E_ACCESSDENIED;
        // Takes shared ownership, because the node must outlive its removal from the tree while an
        // object uses it.
        Node found = node->findShared(wanted);
        // An element of the other kind is reported as missing, so a stream can't be opened as a
        // storage.
        if (!found || found->isStorage != isStorage) return STG_E_FILENOTFOUND;
        if (!isStorage && found->content->damaged) return STG_E_DOCFILECORRUPT;
        out = std::move(found);
        return S_OK;
    }

    // A transacted storage works on a copy in a new layer, and its changes reach this layer on
    // Commit(). Otherwise the new object uses the same node and layer, so its changes are visible
    // here at once.
    IStorage* storageOn(Node child, uint32_t mode, bool childWritable) {
        if (mode & STGM_TRANSACTED)
            return newLayerStorage(CompoundLayer::above(layer, std::move(child)), childWritable);
        return new CompoundStorage(layer, std::move(child), childWritable);
    }

    static STATSTG status(const CompoundNode& node) {
        STATSTG result;
        result.name = fromUtf16(node.name);
        result.type = node.isStorage ? STGTY_STORAGE : STGTY_STREAM;
        result.cbSize = node.content ? node.content->size : 0;
        result.ctime = node.created;
        result.mtime = node.modified;
        result.clsid = node.classId;
        return result;
    }

    // Storages on both sides are combined, and in all other cases the source's element replaces
    // the target's. If the source has A with x and the target has A with y, A ends up with both.
    static void merge(const CompoundNode& from, CompoundNode& to) {
        for (const Node& child : from.children) {
            CompoundNode* existing = to.find(child->name);
            if (existing && existing->isStorage && child->isStorage) {
                merge(*child, *existing);
                existing->classId = child->classId;
            } else {
                // Hands over the node itself with its descendants. That needs no further copy,
                // since CopyTo() made this tree for the purpose and drops it afterwards.
                to.add(child);
            }
        }
    }

    const std::shared_ptr<CompoundLayer> layer;
    const Node node;
    const bool writable;
    // True for the root storage of a file or of a transacted part. It decides who commits, reverts
    // and closes the layer.
    const bool ownsLayer;
};

} // namespace

IStorage* newLayerStorage(std::shared_ptr<CompoundLayer> layer, bool writable) {
    // Fetched first, because the layer is moved from in the next statement. Passing the layer's
    // own root is what makes the new storage its owner.
    Node root = layer->root;
    return new CompoundStorage(std::move(layer), std::move(root), writable);
}
