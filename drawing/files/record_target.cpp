/*
 * Passes records from a sender to the wrapped sink and translates the style ids in them. PutRecord
 * has mapStyles replace the references in a record, then forward sends it and stores the id that
 * the sink left in ownStyle. A reference that isn't in the map makes fetch send that style through
 * PutRecord first, so styles arrive before the records that use them, even if styles refer to
 * other styles. A style that can't be read sets lost, which fails the later mapped records and
 * end().
 */
#include "drawing/files/record_target.h"

#include "common/drawing/files.h"
#include "drawing/document/data_pack.h"
#include "drawing/document/record_block.h"

using Options = IVnxDocumentFile;
constexpr int32_t noStyle = IVnxStyleList::noStyle;

CRecordTarget::CRecordTarget(IVnxRecordSink* sink, IVnxStyleList* styleSource, uint32_t options)
    : sink(sink)
    , styleSource(styleSource)
    , fetches(options & Options::fetching)
    , renumbers(options & Options::renumbering)
    , hasMap(options & Options::mapped) {
    // Built-in styles keep their ids, and nextStyle is left at builtInCount, so renumbered styles
    // can't take one of them.
    if (hasMap && options & Options::knowsBuiltIn)
        for (; nextStyle < IVnxStyleList::builtInCount; ++nextStyle)
            map[nextStyle] = nextStyle;
    sink->BeginImport(&context, reinterpret_cast<intptr_t>(this));
}

HRESULT CRecordTarget::end() {
    // Moving the sink out makes a second call, as from the destructor, do nothing, and PutRecord
    // refuses records from then on.
    const auto ended = std::move(sink);
    const HRESULT result = ended ? ended->EndImport(context) : S_OK;
    return FAILED(lost) ? lost : result;
}

HRESULT CRecordTarget::SetImportOption(void*, int option, intptr_t value) {
    if (!sink) return E_INVALIDARG;
    if (option == dropMap) return std::exchange(hasMap, false) ? S_OK : S_FALSE;
    if (option > firstOwnOption && option <= lastOwnOption) return E_INVALIDARG;
    return sink->SetImportOption(context, option, value);
}

HRESULT CRecordTarget::PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t flags, void*) {
    if (!record || !sink) return E_INVALIDARG;
    if (knowsSentStyles && record->ownStyle != noStyle && map.contains(record->ownStyle)) return S_OK;
    // PutRecord is entered again through fetch, so the outer record is restored for
    // currentRecord().
    auto* const outer = std::exchange(current, record);
    HRESULT result = hasMap ? mapStyles(*record, flags) : S_OK;
    if (SUCCEEDED(result)) result = forward(*record, flags);
    current = outer;
    return result;
}

HRESULT CRecordTarget::forward(tagVNXTRANSPORTHEADER& record, uint32_t flags) {
    int32_t id = record.ownStyle;
    if (renumbers && id != noStyle) record.ownStyle = nextStyle++;
    const HRESULT result = sink->PutRecord(&record, flags, context);
    if (SUCCEEDED(result) && hasMap && record.ownStyle != noStyle) {
        // The new id, by which the sender refers to this style from now on.
        if (renumbers && id == noStyle) id = nextStyle++;
        if (id != noStyle) map[id] = record.ownStyle;
    }
    // The receiver's id stays in the map; the sender gets its own id back in the record.
    if (id != noStyle) record.ownStyle = id;
    return result;
}

// References to missing or empty styles are removed. If an existing style can't be read, this is an error, since
// otherwise drawings would be saved without their photographs.
HRESULT CRecordTarget::mapStyles(tagVNXTRANSPORTHEADER& record, uint32_t flags) {
    struct Mapping {
        CRecordTarget& target;
        uint32_t flags;
    } mapping{*this, flags};
    const auto visit = [](int32_t id, int32_t* newId, void* context) -> HRESULT {
        const Mapping& mapping = *static_cast<Mapping*>(context);
        *newId = mapping.target.mapped(id, mapping.flags);
        return S_OK;
    };
    const HRESULT result = KmfDataPackEnumStyles(&record, visit, &mapping);
    // visit returns S_OK even for a lost style, so the loss has to be checked after the
    // enumeration.
    if (FAILED(lost)) return lost;
    return result == E_UNEXPECTED ? S_OK : result; // the body refers to further styles, but its format is unknown
}

int32_t CRecordTarget::mapped(int32_t id, uint32_t flags) {
    auto known = map.find(id);
    // Searched again, since sending the style has added it to the map.
    if (known == map.end() && fetches && SUCCEEDED(fetch(id, flags))) known = map.find(id);
    return known == map.end() ? noStyle : known->second;
}

HRESULT CRecordTarget::fetch(int32_t id, uint32_t flags) {
    const auto style = styleOf(styleSource.get(), id);
    uint32_t size = 0;
    if (!style) return E_INVALIDARG;
    if (const HRESULT result = style->GetDataSize(&size); FAILED(result)) return result;
    RecordBlock record(size);
    if (const HRESULT result = style->ReadData(size, record.data()); FAILED(result)) return lost = result;
    // Without the sender's id, forward couldn't file the style under the id that was asked for.
    record.header()->ownStyle = id;
    return PutRecord(record.header(), flags, nullptr);
}
