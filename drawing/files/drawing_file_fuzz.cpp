// Fuzz test of drawing files. If a file can be opened, saving and opening it again must return the same drawing.
#include <cstring>

#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "drawing/document/document_filter.h"
#include "drawing/document/undo.h"
#include "drawing/files/drawing_data.h"
#include "drawing/files/native_file.h"
#include "drawing/files/record_target.h"
#include "drawing/files/record_writers.h"
#include "drawing/services/class_table.h"
#include "drawing/services/library.h"
#include "drawing/services/streams.h"
#include "platform/base/memory_block.h"
#include "platform/objects/clipboard.h"

namespace {
// Returns null if the stream is rejected or its pages cannot be imported. For the fuzz test this
// is a normal result, so the callers decide whether to abort.
Holder<IVnxDocument> open(IUnknown* stream) {
    auto document = createObject<IVnxDocument>(CLSID_VnxDocument);
    const auto file = Holder<IVnxDocumentFile>::query(document.get());
    const UndoPause pause(document.get());
    document->InitNew(0, false, false, nullptr, nullptr);
    tagVNXOPENRECORD record;
    if (file->OpenStream(0, stream, nullptr, &record, 0) != S_OK) return {};
    // The record has been passed to OpenStream() before, so the flag is added to those already in
    // it.
    record.flags |= tagVNXOPENRECORD::wholeDocument;
    record.page = -1;
    record.keepsLayers = record.allPages = true;
    return SUCCEEDED(file->ImportPages(&record, nullptr)) ? document : Holder<IVnxDocument>();
}

HGLOBAL blockWith(const void* data, size_t size) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, size);
    std::memcpy(BlockLock<char>(block).get(), data, size);
    return block;
}
// The stream alone is needed here, so no block is asked for, in contrast to save().
Holder<IVnxStream> streamWith(const void* data, size_t size) {
    Holder<IVnxStream> stream;
    uintptr_t cookie = 0;
    KmfOpenStreamOnHGlobal(stream.out(), blockWith(data, size), &cookie);
    KmfGetHGlobalInStream(cookie, nullptr);
    return stream;
}

// Aborts on each failure, because a document that could be opened must also be writable.
std::string save(IVnxDocument& document) {
    Holder<IVnxStream> stream;
    uintptr_t cookie = 0;
    KmfOpenStreamOnHGlobal(stream.out(), nullptr, &cookie);
    const auto file = Holder<IVnxDocumentFile>::query(&document);
    tagVNXWRITERECORD record;
    const SIZE none;
    if (file->BeginWriteStream(stream.get(), {.filter = CLSID_VnxNativeFilter, .pages = 1, .pageSizes = &none},
                               &record) != S_OK)
        abort();
    if (FAILED(WriteDocumentRecords(record.target, nullptr, &document))) abort();
    // The native filter completes its header and writes pending records only at the end, so the
    // block must not be fetched earlier.
    if (file->EndWrite(&record) != S_OK) abort();
    HGLOBAL block = nullptr;
    KmfGetHGlobalInStream(cookie, &block);
    const std::string bytes(BlockLock<char>(block).get(), GlobalSize(block));
    GlobalFree(block);
    return bytes;
}

// One round trip. Here a file that cannot be opened is an error, since save() has just produced
// it.
std::string reopened(const std::string& saved) {
    const auto document = open(streamWith(saved.data(), saved.size()).get());
    if (!document) abort();
    return save(*document);
}

// Pastes data. A failure must change nothing, and a success can be undone.
void paste(const std::string& bytes) {
    Holder<IDataObject> data;
    KmfCreateDataObject(data.out());
    FORMATETC format;
    format.cfFormat = WORD(RegisterClipboardFormat(drawingClipboardFormat));
    STGMEDIUM medium;
    medium.tymed = TYMED_HGLOBAL;
    medium.hGlobal = blockWith(bytes.data(), bytes.size());
    // With `true` the data object takes over the block, so it is not freed here.
    data->SetData(&format, &medium, true);

    const auto document = createObject<IVnxDocument>(CLSID_VnxDocument);
    document->InitNew(1, true, true, nullptr, nullptr);
    Holder<IVnxUndoManager> undo;
    document->GetUndoManager(undo.out());
    const HRESULT result = Holder<IVnxDocumentFile>::query(document.get())->Paste(1, -1, data.get(), 0, nullptr);
    // After a failed paste there must be nothing to undo, which Undo() reports as S_FALSE.
    if (FAILED(result) && undo->Undo() != S_FALSE) abort();
    // Takes back a successful paste. The document was empty before, so all object counts must then
    // be zero.
    undo->Undo();
    tagVNXDOCSTATISTICS statistics;
    document->GetStatistics(&statistics);
    for (const int32_t count : statistics.objects)
        if (count != 0) abort();
}
} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const bool started = SUCCEEDED(KmfInit(0, 0, nullptr));
    // Shorter input has no room for the header that is written over its start.
    if (!started || size < sizeof(NativeHeader)) return 0;
    std::string bytes(reinterpret_cast<const char*>(data), size);
    // A valid header replaces the first 92 bytes, so that the input is not rejected for its marks
    // or size and the test reaches the records.
    NativeHeader head;
    head.fileSize = uint32_t(size);
    std::memcpy(bytes.data(), &head, sizeof head);
    // Runs before the file is opened, so that pasting is also tested with input that open()
    // rejects.
    paste(bytes);
    const auto document = open(streamWith(bytes.data(), size).get());
    if (!document) return 0;
    // Opening a file for the first time may correct missing or wrong guidelines.
    const std::string mended = reopened(save(*document));
    // `mended` has been saved twice already. From then on another round trip must give the same
    // bytes.
    if (reopened(mended) != mended) abort();
    return 0;
}
