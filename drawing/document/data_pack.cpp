/*
 * Passes the style ids of a record to a callback, which can replace them. KmfDataPackEnumStyles()
 * goes through the ids listed in the record and then, if recordInnerStyles is set, through those
 * inside its text or table. Counting uses is built on it: countStyleUses() supplies callbacks that
 * add or release a reference, and the two functions at the end take the style table from a
 * document.
 */
#include "drawing/document/data_pack.h"

#include "common/drawing/document.h"
#include "drawing/document/object_records.h"
#include "drawing/document/text_and_table_data.h"

namespace {
constexpr uint32_t textStart = 32, tableStart = sizeof(ObjectRecordHead);

// Adapts the callback to loops that go on while they get true. The id is written back only after
// success, and result keeps the failure that ended the loop.
struct Visitor {
    StyleIdVisitor visit;
    void* context;
    HRESULT result = S_OK;

    bool operator()(int32_t& id) {
        if (id == IVnxStyleList::noStyle) return true;
        int32_t changed = id;
        result = visit(id, &changed, context);
        if (FAILED(result)) return false;
        id = changed;
        return true;
    }
};

template <typename Validate>
auto* blockAt(tagVNXTRANSPORTHEADER& record, uint32_t start, Validate validate) {
    // A record of 40 bytes and a start of 32 give a block of 8 bytes. With 32 bytes or fewer,
    // validate gets null and 0, as the unsigned difference would wrap round.
    char* block = reinterpret_cast<char*>(&record) + start;
    return validate(record.size > start ? block : nullptr, record.size > start ? record.size - start : 0);
}

template <typename Block>
HRESULT visitBlock(Block* block, Visitor& visit) {
    if (!block) return E_INVALIDARG;
    return forEachStyle(*block, visit) ? S_OK : visit.result;
}

HRESULT countUses(tagVNXTRANSPORTHEADER* record, IUnknown* document, StyleUse use) {
    const auto owner = Holder<IVnxDocument>::query(document);
    Holder<IVnxStyleList> styles;
    if (!record || !owner || FAILED(owner->GetStyleTable(styles.out())) || !styles) return E_INVALIDARG;
    return countStyleUses(*record, *styles, use);
}
} // namespace

HRESULT KmfDataPackEnumStyles(tagVNXTRANSPORTHEADER* record, StyleIdVisitor visit, void* context) {
    if (!record || !visit || !hasSoundReferences(*record)) return E_INVALIDARG;
    Visitor visitor{visit, context};
    auto* ids = itemsAt<int32_t>(record, record->referenceIds);
    // Ids before a failing one have already been visited, and their changes stay.
    for (uint32_t i = 0; i < record->references; ++i)
        if (!visitor(ids[i])) return visitor.result;
    if (!(record->type & recordInnerStyles)) return visitor.result;
    switch (record->type & recordCodeMask) {
    case recordTextStyle: return visitBlock(blockAt(*record, textStart, textDataValidate), visitor);
    case recordTable: return visitBlock(blockAt(*record, tableStart, tableValidatePtr), visitor);
    default: return E_UNEXPECTED;
    }
}

// Adds or releases one reference per occurrence, so a style used three times counts three times.
// The ids stay unchanged, since the callbacks ignore the second argument.
HRESULT countStyleUses(tagVNXTRANSPORTHEADER& record, IVnxStyleList& styles, StyleUse use) {
    const StyleIdVisitor visit =
        use == StyleUse::add
            ? [](int32_t id, int32_t*, void* list) { return static_cast<IVnxStyleList*>(list)->AddStyleRef(id); }
            : [](int32_t id, int32_t*, void* list) { return static_cast<IVnxStyleList*>(list)->ReleaseStyleRef(id); };
    return KmfDataPackEnumStyles(&record, visit, &styles);
}

HRESULT KmfDataPackAddStyleRef(tagVNXTRANSPORTHEADER* record, IUnknown* document) {
    return countUses(record, document, StyleUse::add);
}
HRESULT KmfDataPackReleaseStyleRef(tagVNXTRANSPORTHEADER* record, IUnknown* document) {
    return countUses(record, document, StyleUse::release);
}
