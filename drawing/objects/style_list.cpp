// The style table of a document.
#include <mutex>
#include <shared_mutex>
#include <unordered_map>

#include "drawing/document/record_block.h"
#include "drawing/document/style.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/text_style.h"
#include "drawing/services/class_table.h"
#include "platform/base/exported.h"
#include "platform/objects/component.h"

namespace {
// Ids below `builtInCount` name built-in styles, which aren't counted and never go away. The id
// builtInCount + n names entries[n], which lives as long as its uses: one from AddStyle(), one for
// each AddStyleRef() and one for each reference from another style in the table.
class CStyleList final : public Component<IVnxStyleList> {
public:
    HRESULT CreateStyle(const CLSID& id, IVnxStyle** style) override {
        if (!style) return E_INVALIDARG;
        return createObject(id, IVnxStyle::iid, reinterpret_cast<void**>(style));
    }

    // The caller owns the first use of the new id and gives it back with ReleaseStyleRef(). On
    // failure `id` is `noStyle`.
    HRESULT AddStyle(IVnxStyle* style, int32_t* id) override {
        if (!id) return E_INVALIDARG;
        *id = noStyle;
        // For a text style the table stores the style that GetStyle() gives and not the object
        // passed in. The holder keeps it alive until the table has its own reference.
        Holder<IVnxStyle> text;
        if (const auto copy = Holder<IVnxTextStyle>::query(style); copy && copy->GetStyle(text.out()) == S_OK)
            style = text.get();
        const void* value = nullptr;
        if (!style || FAILED(style->GetValue(&value))) return E_INVALIDARG;
        const std::lock_guard guard(lock);
        return exported(
            [&] {
                const StyleReference* references = nullptr;
                const uint32_t count = style->GetReferences(&references);
                // All references are checked before anything changes, so a refused style leaves no
                // use behind.
                for (uint32_t i = 0; i < count; ++i)
                    if (references[i].id != noStyle && !exists(references[i].id)) return E_INVALIDARG;
                // Comes before the uses are raised, because it may run out of memory and there
                // would then be counts to take back.
                const int32_t added = put(style);
                for (uint32_t i = 0; i < count; ++i)
                    AddStyleRef(references[i].id);
                *id = added;
                return S_OK;
            },
            E_OUTOFMEMORY);
    }

    // The copy belongs to the caller and isn't in the table. Text styles have their own way of
    // copying; the others are written to a record and loaded into a new object of the same class.
    HRESULT CopyStyle(int32_t id, IVnxStyle** copy) override {
        if (!copy) return E_INVALIDARG;
        *copy = nullptr;
        const auto source = styleOf(this, id);
        CLSID classId;
        uint32_t size = 0;
        if (!source || FAILED(source->GetClassID(&classId)) || FAILED(source->GetDataSize(&size))) return E_INVALIDARG;
        return exported(
            [&] {
                if (classId == CLSID_VnxTextStyle) {
                    *copy = makeTextCopy(this, id).release();
                    return S_OK;
                }
                RecordBlock record(size);
                HRESULT result = source->ReadData(size, record.data());
                Holder<IVnxStyle> made;
                if (SUCCEEDED(result)) result = CreateStyle(classId, made.out());
                if (SUCCEEDED(result)) result = made->WriteData(record.header());
                if (SUCCEEDED(result)) *copy = made.release();
                return result;
            },
            E_OUTOFMEMORY);
    }

    HRESULT AddStyleRef(int32_t id) override {
        const std::lock_guard guard(lock);
        if (!exists(id)) return E_INVALIDARG;
        if (id >= builtInCount) ++entries[size_t(id - builtInCount)].uses;
        return S_OK;
    }

    // When the last use ends, the style leaves the table and gives back the uses it held. If a pen
    // holds the last use of an arrow, releasing the pen frees the arrow too.
    HRESULT ReleaseStyleRef(int32_t id) override {
        const std::lock_guard guard(lock);
        if (!exists(id)) return E_INVALIDARG;
        if (id < builtInCount) return S_OK;
        Entry& entry = entries[size_t(id - builtInCount)];
        if (--entry.uses > 0) return S_OK;
        // `gone` keeps the style alive while its references are read below, although the table has
        // already let go of it.
        const auto gone = take(entry);
        freeIds.push_back(id);
        const StyleReference* references = nullptr;
        const uint32_t count = gone->GetReferences(&references);
        for (uint32_t i = 0; i < count; ++i)
            ReleaseStyleRef(references[i].id); // ends, as styles refer to older ones only
        return S_OK;
    }

    HRESULT GetStyle(int32_t id, const IID& interfaceId, void** style) override {
        if (!style) return E_INVALIDARG;
        *style = nullptr;
        // Takes only `reading`, so drawing threads don't wait for a thread that holds Lock(). The
        // interface is fetched under the guard, since otherwise the style could be released in
        // between.
        const std::shared_lock guard(reading);
        return exists(id) ? styleAt(id)->QueryInterface(interfaceId, style) : E_INVALIDARG;
    }

    // Keeps other threads from changing the table over several calls. The same thread may go on
    // calling methods, and has to call Unlock() once for each Lock().
    HRESULT Lock() override {
        lock.lock();
        return S_OK;
    }
    HRESULT Unlock() override {
        lock.unlock();
        return S_OK;
    }

    // Start with position 0 and pass the same variable again: it is left just behind the style
    // found. Free ids are skipped; at the end the result is S_FALSE and `style` is `noStyle`.
    HRESULT NextStyle(const CLSID& id, int32_t* position, int32_t* style) override {
        if (!position || !style || *position < 0) return E_INVALIDARG;
        const std::lock_guard guard(lock);
        for (*style = noStyle; *position < builtInCount + int32_t(entries.size()); ++*position) {
            CLSID found;
            if (!exists(*position) || FAILED(styleAt(*position)->GetClassID(&found)) || found != id) continue;
            *style = (*position)++;
            return S_OK;
        }
        return S_FALSE;
    }

private:
    struct Entry {
        Holder<IVnxStyle> style; // empty: the id is free
        uint32_t uses = 0;
    };
    bool exists(int32_t id) const {
        if (id < builtInCount) return id >= 0;
        const auto index = size_t(id - builtInCount);
        return index < entries.size() && entries[index].style;
    }
    IVnxStyle* styleAt(int32_t id) const {
        return id < builtInCount ? builtInStyle(id) : entries[size_t(id - builtInCount)].style.get();
    }
    // Needs `lock` to be held. `reading` is taken exclusively because a growing vector moves its
    // entries while other threads might read them.
    int32_t put(IVnxStyle* style) {
        const std::lock_guard guard(reading);
        const int32_t id = freeId();
        entries[size_t(id - builtInCount)] = {style, 1};
        return id;
    }
    Holder<IVnxStyle> take(Entry& entry) {
        const std::lock_guard guard(reading);
        return std::move(entry.style);
    }
    // Reuses the id freed last, so an id that was kept after its release may name a different
    // style later.
    int32_t freeId() {
        if (!freeIds.empty()) {
            const int32_t id = freeIds.back();
            freeIds.pop_back();
            return id;
        }
        entries.emplace_back();
        freeIds.reserve(entries.capacity()); // so that releasing a style can't fail
        return builtInCount + int32_t(entries.size()) - 1;
    }

    // Recursive because AddStyle() calls AddStyleRef() and ReleaseStyleRef() calls itself while
    // holding it.
    std::recursive_mutex lock;
    std::shared_mutex reading;  // for `entries`; shared by all drawing threads; lock order: after `lock`
    std::vector<Entry> entries; // starts with the first id that isn't built in
    std::vector<int32_t> freeIds;
};

const LibraryClasses classes{{CLSID_VnxStyleTable, makeComponent<CStyleList>}};
} // namespace
