// Fuzz test: adds records to a document in any order and with any options, between edits of the user.
#include <cstring>

#include "drawing/document/record_block.h"
#include "drawing/document/undo.h"
#include "drawing/files/record_receiver.h"
#include "drawing/files/record_target.h"
#include "drawing/objects/picture_record.h"
#include "drawing/services/class_table.h"
#include "drawing/services/library.h"

// The first byte of the input selects the options, the second the position, and the records follow
// from the third on.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const bool started = SUCCEEDED(KmfInit(0, 0, nullptr));
    if (!started || size < 4) return 0;
    const auto document = createObject<IVnxDocument>(CLSID_VnxDocument);
    document->InitNew(1, true, true, nullptr, nullptr);
    Holder<IVnxUndoManager> undo;
    document->GetUndoManager(undo.out());
    const auto file = Holder<IVnxDocumentFile>::query(document.get());
    CRecordTarget* target = nullptr;
    file->CreateMappedImportTarget(&target);
    const POINT place = {data[1] * 10, 25};
    for (int option = ImportOption::selectInserted; option <= ImportOption::settings; ++option) {
        // The position is passed as a pointer. Other options take one bit of the first byte, and
        // options whose numbers differ by 8 share it: with 5, those with remainder 0 or 2 are set.
        const intptr_t value = option == ImportOption::position ? intptr_t(&place) : data[0] >> (option % 8) & 1;
        file->SetTargetOption(target, option, value);
    }
    {
        // Joins all records into one undo step, which ends with this block and thus before the
        // checks below.
        const UndoStep step(document.get(), "Import");
        for (size_t at = 2; size - at >= sizeof(tagVNXTRANSPORTHEADER);) {
            uint32_t length = 0;
            std::memcpy(&length, data + at, sizeof length);
            // A length of 0 is raised to the size of the header, so that the loop advances, and a
            // length that is too large is cut to the remaining input.
            length = std::clamp<uint32_t>(length, sizeof(tagVNXTRANSPORTHEADER), uint32_t(size - at));
            RecordBlock record(length);
            std::memcpy(record.data(), data + at, length);
            record.header()->size = length; // readers ensure this
            // Bits 17 to 19 of the type serve as flags: 0x60000 gives 3.
            const uint32_t code = record.header()->type & recordCodeMask, flags = record.header()->type >> 17 & 7;
            // Other sources could refer to handles or files, which random bytes must not do.
            if (code == recordBitmapStyle) record.header()->reserved = uint32_t(PictureSource::record);
            if (code != recordMetafile)
                // Only this process can create such records, as they contain handles.
                file->PutRecord(record.header(), flags, target);
            at += length;
        }
        file->FreeTarget(target);
    }
    if (KmfUndoIsTracking(document.get())) abort(); // all undo steps must be closed
    const HRESULT undone = undo->Undo();
    // If the import added nothing, both calls may report this, but they must agree.
    if (FAILED(undone) || undo->Redo() != undone) abort();
    return 0;
}
