/*
 * Implements the life of a document as a COM object that is kept in a structured storage.
 * InitNew() or Load() comes first and builds its data aside, so that a failure leaves the document
 * as it was. Save() and SaveCompleted() then work as a pair, the second settling whether the
 * document counts as saved. Further interfaces come from parts, which are registered in a table
 * and created at the first query.
 */
#include "v3_engine/document/document.h"

#include <algorithm>
#include <deque>

#include "common/components/drawing_library.h"
#include "platform/base/exported.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/document/document_file.h"
#include "v3_engine/document/document_part.h"

namespace {
// Keeps the drawing library started, which has the texts of page marks.
struct StartedLibrary {
    StartedLibrary() { (void)DrawingLibrary::open(); }
    ~StartedLibrary() { DrawingLibrary::close(); }
};
const EngineClass documents(CLSID_V3Document, []() -> IUnknown* {
    auto* document = new CV3Document;
    document->library = std::make_shared<StartedLibrary>();
    return document;
});

struct PartRow {
    std::vector<IID> ids;
    V3PartClass::Make make;
};
// A deque doesn't move its rows when one is appended, so their addresses can serve as keys in
// `parts`. Being static inside a function, it exists as soon as the first registration needs it,
// whatever the order of initialization.
std::deque<PartRow>& partRows() {
    static std::deque<PartRow> rows;
    return rows;
}
} // namespace

V3PartClass::V3PartClass(std::vector<IID> ids, Make make) { partRows().push_back({std::move(ids), make}); }

HRESULT CV3Document::QueryInterface(const IID& id, void** out) {
    const HRESULT result = Component::QueryInterface(id, out);
    if (result != E_NOINTERFACE) return result;
    const auto row = std::ranges::find_if(
        partRows(), [&](const PartRow& each) { return std::ranges::find(each.ids, id) != each.ids.end(); });
    if (row == partRows().end()) return E_NOINTERFACE;
    return exported(
        [&] {
            const std::lock_guard lock(mutex);
            // One part serves all ids of its row and is kept by the document. If making it throws,
            // the entry stays null and the next query tries again.
            std::shared_ptr<V3Part>& part = parts[&*row];
            if (!part) part = row->make(*this);
            *out = part->GetInterface();
            // The caller's reference counts for the document, which owns the part.
            AddRef();
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CV3Document::GetClassID(CLSID* classId) {
    if (!classId) return E_INVALIDARG;
    *classId = CLSID_V3File;
    return S_OK;
}

HRESULT CV3Document::IsDirty() { return data && data->IsWorthSaving() ? S_OK : S_FALSE; }

HRESULT CV3Document::InitNew(IStorage* to) {
    const std::lock_guard lock(mutex);
    if (!to) return STG_E_INVALIDPOINTER;
    // Even after HandsOffStorage() has cleared the storage, listeners still forbid replacing the
    // data.
    if (storage || IsShown()) return E_UNEXPECTED;
    return exported(
        [&] {
            auto made = std::make_unique<CV3DocData>(setup);
            const HRESULT result = writeDocument(*to, context, *made);
            if (FAILED(result)) return result;
            storage = to;
            data = std::move(made);
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CV3Document::Load(IStorage* from) {
    const std::lock_guard lock(mutex);
    if (!from) return STG_E_INVALIDPOINTER;
    if (storage || IsShown()) return E_UNEXPECTED;
    return exported(
        [&] {
            auto loaded = std::make_unique<CV3DocData>();
            const HRESULT result = readDocument(*from, context, *loaded);
            if (FAILED(result)) return result;
            storage = from;
            data = std::move(loaded);
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CV3Document::Save(IStorage* to, bool sameAsLoad) {
    const std::lock_guard lock(mutex);
    if (!to && !sameAsLoad) return STG_E_INVALIDPOINTER;
    if (!data || (sameAsLoad && !storage)) return E_UNEXPECTED;
    if (sameAsLoad && data->file.isIncomplete) return STG_E_ACCESSDENIED; // data that couldn't be read would be lost
    return exported(
        [&] {
            const HRESULT result = writeDocument(sameAsLoad ? *storage : *to, context, *data);
            // Writing a copy to another storage leaves this false, so a following
            // SaveCompleted(nullptr) doesn't clear the modified state.
            isSaved = SUCCEEDED(result) && sameAsLoad;
            return result;
        },
        E_OUTOFMEMORY);
}

HRESULT CV3Document::SaveCompleted(IStorage* now) {
    const std::lock_guard lock(mutex);
    if (!data) return E_UNEXPECTED;
    if (now) {
        storage = now;
        data->file.isIncomplete = false;
    }
    if (now || std::exchange(isSaved, false)) data->SetModified(false);
    return S_OK;
}

HRESULT CV3Document::HandsOffStorage() {
    const std::lock_guard lock(mutex);
    // The data stay in memory, but Save() with sameAsLoad returns E_UNEXPECTED until there is a
    // storage again.
    storage.reset();
    return S_OK;
}
