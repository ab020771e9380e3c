// What begins and ends groups and blends: objects without a shape, whose records are bare headers. A blend also tells
// how its members become each other.
#include "drawing/document/draw_object.h"
#include "drawing/document/grouping.h"
#include "drawing/document/record_block.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/class_table.h"
#include "platform/objects/component.h"

namespace {
struct Mark {
    const CLSID& id;
    int kind;
    uint32_t recordCode;
    bool isBlend = false;
    uint32_t recordSize() const { return sizeof(tagVNXTRANSPORTHEADER) + (isBlend ? sizeof(tagVNXBLENDDATA) : 0); }
};
constexpr Mark begin = {CLSID_VnxGroupBegin, ObjectKind::groupBegin, recordGroupBegin};
constexpr Mark blendBegin = {CLSID_VnxBlendBegin, ObjectKind::blendBegin, recordBlendBegin, true};
constexpr Mark end = {CLSID_VnxGroupEnd, ObjectKind::containerEnd, recordContainerEnd};

template <const Mark& mark>
class CGroupMark final : public Component<IVnxDrawObject> {
public:
    HRESULT Init(IUnknown* document) override { return document ? S_OK : E_INVALIDARG; }
    HRESULT GetClassID(CLSID* id) override {
        if (!id) return E_INVALIDARG;
        *id = mark.id;
        return S_OK;
    }
    int GetType() override { return mark.kind; }

    HRESULT CanGiveRecord(uint32_t recordKind, uint32_t) override {
        return recordKind == 0 || recordKind == mark.recordCode ? S_OK : S_FALSE;
    }
    HRESULT WriteData(const tagVNXTRANSPORTHEADER* record) override {
        if (!record || (record->type & recordCodeMask) != mark.recordCode) return E_INVALIDARG;
        return !mark.isBlend || readRecord(*record, sizeof *record, blend) ? S_OK : E_INVALIDARG;
    }
    HRESULT GetDataSize(uint32_t recordKind, uint32_t* size, uint32_t flags) override {
        if (!size || CanGiveRecord(recordKind, flags) != S_OK) return E_INVALIDARG;
        *size = mark.recordSize();
        return S_OK;
    }
    HRESULT ReadData(uint32_t recordKind, uint32_t size, void* record, uint32_t flags) override {
        if (!record || size < mark.recordSize() || CanGiveRecord(recordKind, flags) != S_OK) return E_INVALIDARG;
        RecordWriter writer(record, mark.recordCode, mark.recordSize());
        if (mark.isBlend) writer.put(sizeof(tagVNXTRANSPORTHEADER), blend);
        return S_OK;
    }

private:
    tagVNXBLENDDATA blend;
};

const LibraryClasses classes{{CLSID_VnxGroupBegin, makeComponent<CGroupMark<begin>>},
                             {CLSID_VnxBlendBegin, makeComponent<CGroupMark<blendBegin>>},
                             {CLSID_VnxGroupEnd, makeComponent<CGroupMark<end>>}};
} // namespace
