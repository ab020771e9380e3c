// The beginning and the end of a group: objects without a shape, whose records consist of the header only.
#include "drawing/document/draw_object.h"
#include "drawing/document/object_data.h"
#include "drawing/document/record_block.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/class_table.h"
#include "platform/objects/component.h"

namespace {
struct Mark {
    // A reference, so the id must exist as long as the mark.
    const CLSID& id;
    int kind;
    uint32_t recordCode;
};
constexpr Mark begin = {CLSID_VnxGroupBegin, ObjectKind::groupBegin, recordGroupBegin};
// The end has the kind and record code of containers in general, not ones for groups.
constexpr Mark end = {CLSID_VnxGroupEnd, ObjectKind::containerEnd, recordContainerEnd};

// The mark is a template argument, so the two classes share this code and their objects need no
// fields.
template <const Mark& mark>
class CGroupMark final : public Component<IVnxDrawObject> {
public:
    // The document is required but not kept, as nothing here uses it.
    HRESULT Init(IUnknown* document) override { return document ? S_OK : E_INVALIDARG; }
    HRESULT GetClassID(CLSID* id) override {
        if (!id) return E_INVALIDARG;
        *id = mark.id;
        return S_OK;
    }
    int GetType() override { return mark.kind; }

    HRESULT CanGiveRecord(uint32_t recordKind, uint32_t) override {
        // Kind 0 asks for the object's own record. A refusal is S_FALSE, which SUCCEEDED()
        // accepts, so callers must compare with S_OK as the methods below do.
        return recordKind == 0 || recordKind == mark.recordCode ? S_OK : S_FALSE;
    }
    HRESULT WriteData(const tagVNXTRANSPORTHEADER* record) override {
        // Compares the code without the other bits of the type. There is no content to take over.
        return record && (record->type & recordCodeMask) == mark.recordCode ? S_OK : E_INVALIDARG;
    }
    HRESULT GetDataSize(uint32_t recordKind, uint32_t* size, uint32_t flags) override {
        if (!size || CanGiveRecord(recordKind, flags) != S_OK) return E_INVALIDARG;
        *size = sizeof(tagVNXTRANSPORTHEADER);
        return S_OK;
    }
    HRESULT ReadData(uint32_t recordKind, uint32_t size, void* record, uint32_t flags) override {
        if (!record || size < sizeof(tagVNXTRANSPORTHEADER) || CanGiveRecord(recordKind, flags) != S_OK)
            return E_INVALIDARG;
        // Constructing the writer is enough, as no body follows the header.
        RecordWriter(record, mark.recordCode, sizeof(tagVNXTRANSPORTHEADER));
        return S_OK;
    }
};

const LibraryClasses classes{{CLSID_VnxGroupBegin, makeComponent<CGroupMark<begin>>},
                             {CLSID_VnxGroupEnd, makeComponent<CGroupMark<end>>}};
} // namespace
