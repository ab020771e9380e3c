// Creates the targets to which filters and writers send records.
#include "drawing/files/document_file.h"

#include "platform/base/exported.h"

namespace {
// The full set of options, used for write targets and mapped imports. CreateImportTarget passes 0
// instead, and import() leaves out fetching.
constexpr uint32_t everything = IVnxDocumentFile::mapped | IVnxDocumentFile::fetching | IVnxDocumentFile::renumbering |
                                IVnxDocumentFile::knowsBuiltIn;
} // namespace

HRESULT CDocFileIO::PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t flags, CRecordTarget* target) {
    if (!target) return E_INVALIDARG;
    return exported([&] { return target->PutRecord(record, flags, nullptr); }, E_OUTOFMEMORY);
}

HRESULT CDocFileIO::CreateTarget(IVnxRecordSink* sink, IVnxStyleList* styles, CRecordTarget** out, uint32_t options) {
    if (!sink || !out) return E_INVALIDARG;
    *out = exported([&] { return new CRecordTarget(sink, styles, options); });
    return *out ? S_OK : E_OUTOFMEMORY;
}
HRESULT CDocFileIO::CreateImportTarget(CRecordTarget** out) {
    return CreateTarget(&receiver, document.styles.get(), out, 0);
}
HRESULT CDocFileIO::CreateWriteTarget(IVnxRecordSink* sink, CRecordTarget** out) {
    const HRESULT result = CreateTarget(sink, document.styles.get(), out, everything);
    // Needs an existing target: after a failure *out is null or, for a rejected argument,
    // untouched.
    if (SUCCEEDED(result)) (*out)->sendStylesOnce();
    return result;
}
HRESULT CDocFileIO::CreateMappedImportTarget(CRecordTarget** out) {
    return CreateTarget(&receiver, document.styles.get(), out, everything);
}

HRESULT CDocFileIO::FreeTarget(CRecordTarget* target) {
    if (!target) return E_INVALIDARG;
    // Must come before Release, which can destroy the target. A caller that needs the result of
    // end() calls it directly, as endWrite() does.
    target->end();
    target->Release();
    return S_OK;
}

HRESULT CDocFileIO::SetTargetOption(CRecordTarget* target, int option, intptr_t value) {
    return target ? target->SetImportOption(nullptr, option, value) : E_INVALIDARG;
}

HRESULT CDocFileIO::GetCurrentRecord(CRecordTarget* target, tagVNXTRANSPORTHEADER** record) {
    if (!target || !record) return E_INVALIDARG;
    *record = target->currentRecord();
    // S_FALSE means that the target has no current record, and *record is null then.
    return *record ? S_OK : S_FALSE;
}
