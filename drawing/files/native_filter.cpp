// Reads and writes native files, and the same format on the clipboard.
#include <cstring>
#include <memory>
#include <vector>

#include "common/drawing/files.h"
#include "drawing/document/document_filter.h"
#include "drawing/document/record_block.h"
#include "drawing/files/drawing_data.h"
#include "drawing/files/native_file.h"
#include "drawing/objects/picture_record.h"
#include "drawing/services/class_table.h"
#include "imaging/core/images.h"
#include "platform/base/exported.h"
#include "platform/base/memory_block.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/component.h"

namespace {
constexpr uint32_t recordHead = sizeof(tagVNXTRANSPORTHEADER);
constexpr uint64_t largestFile = UINT32_MAX; // the header stores the size in 32 bits
constexpr uint64_t largestBlock = 1 << 30;   // limit for drawings in memory

FORMATETC clipboardFormat() {
    FORMATETC format;
    format.cfFormat = WORD(RegisterClipboardFormat(drawingClipboardFormat));
    return format;
}

// ---- reading --------------------------------------------------------------------------------------------------------

// The bytes of a drawing. Files are read in pieces, since an album may have several gigabytes.
class Contents {
public:
    // The drawing starts at the current position of the stream, and all offsets in this class
    // count from there. The stream is left at its end, which does no harm because readStream()
    // seeks before each read. An end before the start is refused, since the difference would wrap
    // around to a huge length.
    HRESULT open(const Holder<IVnxStream>& from) {
        int64_t end = 0;
        if (FAILED(from->Tell(&start)) || FAILED(from->Seek(0, IVnxStream::fromEnd, &end))) return E_FAIL;
        if (end < start) return E_FAIL;
        stream = from;
        length = uint64_t(end - start);
        return S_OK;
    }
    // Copies the block, so the caller may release it at once. The piece then covers the whole
    // length from offset 0, and read() does not need a stream.
    void open(const BlockLock<char>& block) {
        piece.assign(block.get(), block.get() + block.size());
        length = piece.size();
    }

    uint64_t size() const { return length; }
    void cut(uint64_t size) { length = std::min(length, size); }
    // Serves small reads from a buffer of 64 KiB that is refilled from the requested offset. If it
    // holds bytes 0 to 65,535, a read of 8 bytes at 65,530 would end at 65,538, so the buffer is
    // loaded again from 65,530.
    bool read(uint64_t at, void* to, size_t count) {
        constexpr size_t pieceSize = 64 << 10;
        // Written as a subtraction because `at + count` could overflow. After this check it
        // cannot, as the sum is at most the length.
        if (at > length || count > length - at) return false;
        if (at < pieceStart || at + count > pieceStart + piece.size()) {
            // Large records go directly to their destination, and the buffer keeps its contents.
            if (count > pieceSize) return readStream(at, to, count);
            piece.resize(size_t(std::min<uint64_t>(pieceSize, length - at)));
            pieceStart = at;
            // After a failure the buffer may hold anything. It is emptied so that a later read
            // does not take it for bytes of the file.
            if (!readStream(at, piece.data(), piece.size())) {
                piece.clear();
                return false;
            }
        }
        std::memcpy(to, piece.data() + (at - pieceStart), count);
        return true;
    }

private:
    // Accepts only S_OK from Read(). Another success code could mean that fewer bytes arrived.
    bool readStream(uint64_t at, void* to, size_t count) {
        return stream && SUCCEEDED(stream->Seek(start + int64_t(at), IVnxStream::fromStart, nullptr)) &&
               stream->Read(to, uint32_t(count), nullptr) == S_OK;
    }

    Holder<IVnxStream> stream; // empty: `piece` contains everything
    int64_t start = 0;
    uint64_t length = 0, pieceStart = 0;
    std::vector<char> piece;
};

// Walks through the records of a drawing. load() must succeed first: it checks the chain of sizes
// and counts the pages, and forEach() can then run any number of times.
class Reading {
public:
    HRESULT load(const CSourceRef& source) {
        if (const auto stream = Holder<IVnxStream>::query(source.contents.get())) {
            if (const HRESULT result = contents.open(stream); FAILED(result)) return result;
        } else if (const auto data = Holder<IDataObject>::query(source.contents.get())) {
            const FORMATETC format = clipboardFormat();
            STGMEDIUM medium;
            if (const HRESULT result = data->GetData(&format, &medium); FAILED(result)) return result;
            // If the block cannot be locked, the contents stay empty and check() fails when it
            // reads the header.
            if (const BlockLock<char> block(medium.hGlobal); block) contents.open(block);
            // The contents have their own copy by now.
            ReleaseStgMedium(&medium);
        } else {
            return E_INVALIDARG;
        }
        return check();
    }
    int pages() const { return pageCount; }

    // Passes a copy of each record, which the visitor may change. Stops if the visitor returns a failure.
    template <typename Visit>
    HRESULT forEach(Visit visit) {
        HRESULT result = S_OK;
        RecordStart next;
        for (uint64_t at = sizeof(NativeHeader); at < contents.size() && SUCCEEDED(result); at += next.size) {
            if (!readStart(at, next)) return E_FAIL; // another program has changed the file
            // Sizes are limited to the rest of the file by readStart(), so a wrong size cannot ask
            // for more memory than the file is long.
            RecordBlock record(next.size);
            if (!contents.read(at, record.data(), next.size)) return E_FAIL;
            // The size was read a second time along with the record and may differ if the file was
            // changed in between. Visitors rely on it, so it is set to the length of the block.
            record.header()->size = next.size;
            result = visit(*record.header(), at);
        }
        return result;
    }
    // The share of the file that lies before this offset, from 0 to just under 1.
    float partAt(uint64_t at) const { return float(double(at) / double(contents.size())); }

private:
    // Read directly from the file, so its layout must be that of the first eight bytes of a
    // record.
    struct RecordStart {
        uint32_t size = 0, type = 0;
    };
    // A record is at least as long as its header, so loops over records always advance, and it
    // ends within the file, so the next offset is never beyond the end.
    bool readStart(uint64_t at, RecordStart& record) {
        return contents.read(at, &record, sizeof record) && record.size >= recordHead &&
               record.size <= contents.size() - at;
    }

    // The records must fill the file completely.
    HRESULT check() {
        NativeHeader head;
        if (!contents.read(0, &head, sizeof head)) return E_FAIL;
        // The size in the header must cover the header itself and must not exceed the bytes that
        // are there. If a block of 5120 bytes holds a drawing of 5000, the last 120 are ignored.
        if (!head.isKnown() || head.fileSize < sizeof head || head.fileSize > contents.size()) return E_FAIL;
        contents.cut(head.fileSize); // memory blocks on the clipboard may be longer than the drawing
        RecordStart record;
        // A file that consists of the header alone passes with no pages.
        for (uint64_t at = sizeof head; at < contents.size(); at += record.size) {
            if (!readStart(at, record)) return E_FAIL;
            pageCount += (record.type & recordCodeMask) == recordPageBegin;
        }
        return S_OK;
    }

    Contents contents;
    int pageCount = 0;
};

// ---- writing --------------------------------------------------------------------------------------------------------

// Writes records in large pieces. The header is written last, when all offsets are known.
class Writing final : public Component<IVnxRecordSink> {
public:
    // Accepts a stream or a data object. For a data object the drawing is first written to a
    // stream in memory, which finish() hands over as a block.
    HRESULT begin(const CSourceRef& target) {
        stream = Holder<IVnxStream>::query(target.contents.get());
        data = stream ? Holder<IDataObject>() : Holder<IDataObject>::query(target.contents.get());
        if (data && FAILED(KmfOpenStreamOnHGlobal(stream.out(), nullptr, &memory))) return E_OUTOFMEMORY;
        if (!stream) return E_INVALIDARG;
        if (const HRESULT result = stream->Tell(&start); FAILED(result)) return result;
        // Reserves the place of the header and makes `size` start at 92, so that it is the offset
        // of the next record. finish() overwrites these bytes.
        put(&head, sizeof head);
        return failure;
    }

    HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t, void*) override {
        if (!record) return E_INVALIDARG;
        const uint32_t code = record->type & recordCodeMask;
        // The record contains an image handle, which means nothing outside this process. The
        // bitmap itself is written instead.
        if (code == recordPreview) return putPreview(*record);
        if (code == recordMetafile) return E_INVALIDARG; // contains only a handle
        put(record, record->size);
        // Also reports failures of earlier records, so the caller can stop early.
        return failure;
    }
    HRESULT BeginImport(void** context, intptr_t) override {
        if (!context) return E_INVALIDARG;
        *context = this;
        return S_OK;
    }
    HRESULT EndImport(void*) override { return failure; }
    HRESULT SetImportOption(void*, int, intptr_t) override { return S_FALSE; }

    // The order matters: pending records come first, so that Tell() returns the true end, then the
    // header is written at the start, and finally the stream returns to the end, behind the
    // drawing. After a failure the remaining steps do nothing.
    HRESULT finish() {
        flush();
        head.fileSize = uint32_t(size);
        int64_t end = 0;
        if (SUCCEEDED(failure)) fail(stream->Tell(&end));
        if (SUCCEEDED(failure)) fail(stream->Seek(start, IVnxStream::fromStart, nullptr));
        // Does not use put(), which would count the header twice and append it to the pending
        // bytes.
        write(&head, sizeof head);
        if (SUCCEEDED(failure)) fail(stream->Seek(end, IVnxStream::fromStart, nullptr));
        // Runs after a failure as well, because the block in memory must be taken from the stream
        // and freed.
        if (data) giveToData();
        return failure;
    }

private:
    ~Writing() override {
        // Still set only if the writing was given up before finish() handed over the block.
        if (memory) KmfGetHGlobalInStream(memory, nullptr);
    }
    void fail(HRESULT result) {
        if (SUCCEEDED(failure) && FAILED(result)) failure = result;
    }
    // Collects up to 1 MiB before writing. With 1,000,000 bytes pending, another 100,000 would
    // exceed 1,048,576, so the pending ones are written first. Larger data are written directly,
    // but also after the pending ones, which keeps the order.
    void put(const void* from, size_t count) {
        constexpr size_t piece = 1 << 20;
        size += count;
        // Checked before anything is written. The limits also ensure that the file size and the
        // offset of the preview fit into the 32 bits of the header.
        if (size > (data ? largestBlock : largestFile)) fail(drawingTooLarge);
        if (FAILED(failure)) return;
        if (pending.size() + count > piece) flush();
        if (count > piece) return write(from, count);
        const char* first = static_cast<const char*>(from);
        pending.insert(pending.end(), first, first + count);
    }
    void flush() {
        write(pending.data(), pending.size());
        pending.clear();
    }
    void write(const void* from, size_t count) {
        uint32_t written = 0;
        if (SUCCEEDED(failure)) fail(stream->Write(from, uint32_t(count), &written));
        // A stream may report success although it took fewer bytes, for example when there is no
        // more room.
        if (SUCCEEDED(failure) && written != count) fail(E_FAIL);
    }

    // Turns the image of the record into a complete bitmap file: the file header, then the packed
    // bitmap with its info, colours and pixels.
    HRESULT putPreview(const tagVNXTRANSPORTHEADER& record) {
        int32_t image = 0;
        if (!readRecord(record, recordHead, image)) return E_INVALIDARG;
        const HGLOBAL packed = KBLGetGlobalBlock(HIMAGE(image));
        if (const BlockLock<char> bitmap(packed); bitmap) {
            // Must be packed to have the 14 bytes of the file format. With normal alignment it
            // would have 16.
            struct [[gnu::packed]] { // header of a bitmap file
                char type[2] = {'B', 'M'};
                uint32_t size, reserved = 0, pixels;
            } file;
            uint32_t infoSize = 0;
            std::memcpy(&infoSize, bitmap.get(), sizeof infoSize);
            file.size = uint32_t(sizeof file + bitmap.size());
            // The pixels are at the end, so their offset is what remains of the file without them:
            // with 40 bytes of info and 30,000 of pixels the file has 30,054 bytes and the offset
            // is 54.
            file.pixels = uint32_t(file.size - KBLSizeImage(HIMAGE(image)));
            const tagVNXTRANSPORTHEADER own{.size = recordHead + file.size, .type = recordPreview};
            put(&own, sizeof own);
            // `size` now includes the record's own header, so it is the offset of the bitmap file.
            // Without a bitmap this line is not reached and the offset stays 0.
            head.preview = uint32_t(size);
            put(&file, sizeof file);
            put(bitmap.get(), bitmap.size());
        }
        GlobalFree(packed);
        return failure;
    }

    void giveToData() {
        HGLOBAL block = nullptr;
        // Clears the cookie, so that the destructor does not use it again.
        fail(KmfGetHGlobalInStream(std::exchange(memory, 0), &block));
        const FORMATETC format = clipboardFormat();
        STGMEDIUM medium;
        medium.tymed = TYMED_HGLOBAL;
        medium.hGlobal = block;
        if (SUCCEEDED(failure)) fail(data->SetData(&format, &medium, true));
        // The data object owns the block only if SetData() succeeded. Otherwise it must be freed
        // here.
        if (FAILED(failure)) GlobalFree(block);
    }

    NativeHeader head;
    Holder<IVnxStream> stream;
    Holder<IDataObject> data; // receives the result if it is written to memory
    uintptr_t memory = 0;
    int64_t start = 0;
    uint64_t size = 0;
    std::vector<char> pending;
    HRESULT failure = S_OK; // the first failure
};

// ---- the filter -----------------------------------------------------------------------------------------------------

class CNativeFilter final : public Component<IVnxDocFilter> {
public:
    // On success the context holds the one reference to the new object, which FinishWrite() takes
    // back. The cookie is the same pointer without a reference of its own. On failure the object
    // is destroyed here.
    HRESULT BeginWrite(IVnxDocumentFile*, const CSourceRef* target, const WriteRequest&, void** cookie,
                       void** context) override {
        if (!target || !cookie || !context) return E_INVALIDARG;
        return exported(
            [&] {
                auto writing = Holder<Writing>::take(new Writing);
                const HRESULT result = writing->begin(*target);
                if (SUCCEEDED(result)) *cookie = *context = writing.release();
                return result;
            },
            E_OUTOFMEMORY);
    }
    HRESULT PrepareWrite(intptr_t, void**, void* context) override { return context ? S_OK : E_INVALIDARG; }
    // The caller gets an additional reference and must release it. The one in the context remains
    // for FinishWrite().
    HRESULT GetRecordSink(IVnxRecordSink** sink, void**, void* context) override {
        if (!sink || !context) return E_INVALIDARG;
        *sink = Holder<IVnxRecordSink>(static_cast<Writing*>(context)).release();
        return S_OK;
    }
    HRESULT FinishWrite(void**, void* context) override {
        if (!context) return E_INVALIDARG;
        // Takes over the reference of the context, which must not be used afterwards, even if
        // finishing fails.
        const auto writing = Holder<Writing>::take(static_cast<Writing*>(context));
        return exported([&] { return writing->finish(); }, E_OUTOFMEMORY);
    }

    // Checks the whole chain of records before anything is imported, so a damaged file is refused
    // without touching the document. On success the context owns the reader until Close().
    HRESULT Open(IVnxDocumentFile*, IVnxProgress*, const CSourceRef* source, intptr_t, uint32_t* flags,
                 void** context) override {
        if (!source || !flags || !context) return E_INVALIDARG;
        return exported(
            [&] {
                auto reading = std::make_unique<Reading>();
                const HRESULT result = reading->load(*source);
                if (SUCCEEDED(result)) *context = reading.release();
                return result;
            },
            E_OUTOFMEMORY);
    }
    HRESULT Prepare(intptr_t, uint32_t*, void* context) override { return context ? S_OK : E_INVALIDARG; }
    HRESULT GetDocumentInfo(int* pages, int* hasPages, int* unitsPerInch, uint32_t*, void* context) override {
        if (!context) return E_INVALIDARG;
        if (pages) *pages = static_cast<Reading*>(context)->pages();
        if (hasPages) *hasPages = true;
        // One unit is a thousandth of a millimetre, as an inch has 25.4 mm.
        if (unitsPerInch) *unitsPerInch = 25400;
        return S_OK;
    }
    HRESULT GetPageInfo(int page, int* a, int* b, int* c, uint32_t*, void* context) override {
        // Pages count from 0 here, so with three pages the last valid number is 2.
        if (!context || page < 0 || page >= static_cast<Reading*>(context)->pages()) return E_INVALIDARG;
        for (int* out : {a, b, c})
            if (out) *out = 0;
        return S_OK;
    }
    HRESULT SetOption(int, intptr_t, uint32_t*, void*) override { return S_FALSE; }

    // Passes on the records of the whole file in their order. A failure of the host or a forbidden
    // record ends the import at that point, and the result is returned.
    HRESULT ImportPage(IVnxDocumentFile* host, CRecordTarget* target, const RECT*, const tagVNXOPENRECORD* record,
                       const POINT*, uint32_t*, void* context) override {
        if (!host || !target || !context) return E_INVALIDARG;
        Reading& reading = *static_cast<Reading*>(context);
        IVnxProgress* const progress = record ? record->progress.get() : nullptr;
        constexpr float step = 0.01f; // a call of SetPos() takes longer than reading a record
        // Starts one step below zero, so that the first record passed on is reported. After that
        // SetPos() is called at most once for each hundredth of the file.
        float told = -step;
        return exported(
            [&] {
                return reading.forEach([&](tagVNXTRANSPORTHEADER& each, uint64_t at) -> HRESULT {
                    const uint32_t code = each.type & recordCodeMask;
                    if (code == recordPreview) return S_OK;
                    // Files must not refer to handles or other files.
                    if (code == recordMetafile) return E_INVALIDARG;
                    if (code == recordBitmapStyle && pictureSource(each) != PictureSource::record) return E_INVALIDARG;
                    const float part = reading.partAt(at);
                    if (progress && part - told >= step) {
                        told = part;
                        // The failure code ends forEach(), so no further record reaches the
                        // document after the user has cancelled.
                        if (progress->SetPos(&part, nullptr) == IVnxProgress::cancelled) return E_ABORT;
                    }
                    return host->PutRecord(&each, 0, target);
                });
            },
            E_OUTOFMEMORY);
    }
    HRESULT Close(uint32_t*, void* context) override {
        if (!context) return E_INVALIDARG;
        delete static_cast<Reading*>(context);
        return S_OK;
    }
};

const LibraryClasses classes{{CLSID_VnxNativeFilter, makeComponent<CNativeFilter>}};
} // namespace
