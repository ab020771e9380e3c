// Reads and writes the library's own files, and the same on the clipboard.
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
constexpr int64_t largestFile = 1 << 30;

FORMATETC clipboardFormat() {
    FORMATETC format;
    format.cfFormat = WORD(RegisterClipboardFormat(drawingClipboardFormat));
    return format;
}

// ---- reading --------------------------------------------------------------------------------------------------------

class Reading {
public:
    HRESULT load(const CSourceRef& source) {
        if (const auto stream = Holder<IVnxStream>::query(source.contents.get())) {
            if (const HRESULT result = loadStream(*stream); FAILED(result)) return result;
        } else if (const auto data = Holder<IDataObject>::query(source.contents.get())) {
            const FORMATETC format = clipboardFormat();
            STGMEDIUM medium;
            if (const HRESULT result = data->GetData(&format, &medium); FAILED(result)) return result;
            if (const BlockLock<char> block(medium.hGlobal); block)
                bytes.assign(block.get(), block.get() + block.size());
            ReleaseStgMedium(&medium);
        } else {
            return E_INVALIDARG;
        }
        return check();
    }
    int pages() const { return pageCount; }

    // Each record by itself, since whoever gets it may write into it. The visitor's failure ends the walk.
    template <typename Visit>
    HRESULT forEach(Visit visit) const {
        HRESULT result = S_OK;
        for (size_t at = sizeof(NativeHeader); at < bytes.size() && SUCCEEDED(result);) {
            const uint32_t size = sizeAt(at);
            RecordBlock record(size);
            std::memcpy(record.data(), bytes.data() + at, size);
            result = visit(*record.header(), at);
            at += size;
        }
        return result;
    }
    float partAt(size_t at) const { return float(double(at) / double(bytes.size())); }

private:
    HRESULT loadStream(IVnxStream& stream) {
        int64_t start = 0, end = 0;
        if (FAILED(stream.Tell(&start)) || FAILED(stream.Seek(0, IVnxStream::fromEnd, &end))) return E_FAIL;
        if (FAILED(stream.Seek(start, IVnxStream::fromStart, nullptr)) || end - start > largestFile) return E_FAIL;
        bytes.resize(size_t(end - start));
        return stream.Read(bytes.data(), uint32_t(bytes.size()), nullptr) == S_OK ? S_OK : E_FAIL;
    }

    // One record after another must fill the file.
    HRESULT check() {
        NativeHeader head;
        if (bytes.size() < sizeof head) return E_FAIL;
        std::memcpy(&head, bytes.data(), sizeof head);
        if (!head.isKnown() || head.fileSize < sizeof head || head.fileSize > bytes.size()) return E_FAIL;
        bytes.resize(head.fileSize); // blocks on the clipboard may be longer
        size_t at = sizeof head;
        while (bytes.size() - at >= recordHead) {
            const uint32_t size = sizeAt(at);
            if (size < recordHead || size > bytes.size() - at) return E_FAIL;
            uint32_t type = 0;
            std::memcpy(&type, bytes.data() + at + sizeof size, sizeof type);
            pageCount += (type & recordCodeMask) == recordPageBegin;
            at += size;
        }
        return at == bytes.size() ? S_OK : E_FAIL;
    }
    uint32_t sizeAt(size_t at) const {
        uint32_t size = 0;
        std::memcpy(&size, bytes.data() + at, sizeof size);
        return size;
    }

    std::vector<char> bytes;
    int pageCount = 0;
};

// ---- writing --------------------------------------------------------------------------------------------------------

// What was written last goes out in large pieces; the header comes at the end, when all places are known.
class Writing final : public Component<IVnxRecordSink> {
public:
    HRESULT begin(const CSourceRef& target) {
        stream = Holder<IVnxStream>::query(target.contents.get());
        data = stream ? Holder<IDataObject>() : Holder<IDataObject>::query(target.contents.get());
        if (data && FAILED(KmfOpenStreamOnHGlobal(stream.out(), nullptr, &memory))) return E_OUTOFMEMORY;
        if (!stream) return E_INVALIDARG;
        if (const HRESULT result = stream->Tell(&start); FAILED(result)) return result;
        put(&head, sizeof head);
        return failure;
    }

    HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t, void*) override {
        if (!record) return E_INVALIDARG;
        const uint32_t code = record->type & recordCodeMask;
        if (code == recordPreview) return putPreview(*record);
        if (code == recordMetafile) return E_INVALIDARG; // it only names one
        put(record, record->size);
        return failure;
    }
    HRESULT BeginImport(void** context, intptr_t) override {
        if (!context) return E_INVALIDARG;
        *context = this;
        return S_OK;
    }
    HRESULT EndImport(void*) override { return failure; }
    HRESULT SetImportOption(void*, int, intptr_t) override { return S_FALSE; }

    HRESULT finish() {
        flush();
        if (size > largestFile) fail(E_FAIL); // nobody could open it
        head.fileSize = uint32_t(size);
        int64_t end = 0;
        if (SUCCEEDED(failure)) fail(stream->Tell(&end));
        if (SUCCEEDED(failure)) fail(stream->Seek(start, IVnxStream::fromStart, nullptr));
        put(&head, sizeof head);
        flush();
        if (SUCCEEDED(failure)) fail(stream->Seek(end, IVnxStream::fromStart, nullptr));
        if (data) giveToData();
        return failure;
    }

private:
    ~Writing() override {
        if (memory) KmfGetHGlobalInStream(memory, nullptr);
    }
    void fail(HRESULT result) {
        if (SUCCEEDED(failure) && FAILED(result)) failure = result;
    }
    void put(const void* from, size_t count) {
        constexpr size_t piece = 1 << 20;
        const char* first = static_cast<const char*>(from);
        pending.insert(pending.end(), first, first + count);
        size += int64_t(count);
        if (pending.size() >= piece) flush();
    }
    void flush() {
        uint32_t written = 0;
        if (SUCCEEDED(failure)) fail(stream->Write(pending.data(), uint32_t(pending.size()), &written));
        if (SUCCEEDED(failure) && written != pending.size()) fail(E_FAIL);
        pending.clear();
    }

    HRESULT putPreview(const tagVNXTRANSPORTHEADER& record) {
        int32_t image = 0;
        if (!readRecord(record, recordHead, image)) return E_INVALIDARG;
        const HGLOBAL packed = KBLGetGlobalBlock(HIMAGE(image));
        if (const BlockLock<char> bitmap(packed); bitmap) {
            struct [[gnu::packed]] { // of a bitmap file
                char type[2] = {'B', 'M'};
                uint32_t size, reserved = 0, pixels;
            } file;
            uint32_t infoSize = 0;
            std::memcpy(&infoSize, bitmap.get(), sizeof infoSize);
            file.size = uint32_t(sizeof file + bitmap.size());
            file.pixels = uint32_t(file.size - KBLSizeImage(HIMAGE(image)));
            const tagVNXTRANSPORTHEADER own{.size = recordHead + file.size, .type = recordPreview};
            put(&own, sizeof own);
            head.preview = uint32_t(size);
            put(&file, sizeof file);
            put(bitmap.get(), bitmap.size());
        }
        GlobalFree(packed);
        return failure;
    }

    void giveToData() {
        HGLOBAL block = nullptr;
        fail(KmfGetHGlobalInStream(std::exchange(memory, 0), &block));
        const FORMATETC format = clipboardFormat();
        STGMEDIUM medium;
        medium.tymed = TYMED_HGLOBAL;
        medium.hGlobal = block;
        if (SUCCEEDED(failure)) fail(data->SetData(&format, &medium, true));
        if (FAILED(failure)) GlobalFree(block);
    }

    NativeHeader head;
    Holder<IVnxStream> stream;
    Holder<IDataObject> data; // gets what was written into memory
    uintptr_t memory = 0;
    int64_t start = 0, size = 0;
    std::vector<char> pending;
    HRESULT failure = S_OK; // the first one
};

// ---- the filter -----------------------------------------------------------------------------------------------------

class CNativeFilter final : public Component<IVnxDocFilter> {
public:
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
    HRESULT GetRecordSink(IVnxRecordSink** sink, void**, void* context) override {
        if (!sink || !context) return E_INVALIDARG;
        *sink = Holder<IVnxRecordSink>(static_cast<Writing*>(context)).release();
        return S_OK;
    }
    HRESULT FinishWrite(void**, void* context) override {
        if (!context) return E_INVALIDARG;
        const auto writing = Holder<Writing>::take(static_cast<Writing*>(context));
        return exported([&] { return writing->finish(); }, E_OUTOFMEMORY);
    }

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
        if (unitsPerInch) *unitsPerInch = 25400;
        return S_OK;
    }
    HRESULT GetPageInfo(int page, int* a, int* b, int* c, uint32_t*, void* context) override {
        if (!context || page < 0 || page >= static_cast<Reading*>(context)->pages()) return E_INVALIDARG;
        for (int* out : {a, b, c})
            if (out) *out = 0;
        return S_OK;
    }
    HRESULT SetOption(int, intptr_t, uint32_t*, void*) override { return S_FALSE; }

    HRESULT ImportPage(IVnxDocumentFile* host, CRecordTarget* target, const RECT*, const tagVNXOPENRECORD* record,
                       const POINT*, uint32_t*, void* context) override {
        if (!host || !target || !context) return E_INVALIDARG;
        const Reading& reading = *static_cast<Reading*>(context);
        IVnxProgress* const progress = record ? record->progress.get() : nullptr;
        constexpr float step = 0.01f; // asking costs more than a record
        float told = -step;
        return exported(
            [&] {
                return reading.forEach([&](tagVNXTRANSPORTHEADER& each, size_t at) -> HRESULT {
                    const uint32_t code = each.type & recordCodeMask;
                    if (code == recordPreview) return S_OK;
                    // Neither may a file name what lies outside of it.
                    if (code == recordMetafile) return E_INVALIDARG;
                    if (code == recordBitmapStyle && pictureSource(each) != PictureSource::record) return E_INVALIDARG;
                    const float part = reading.partAt(at);
                    if (progress && part - told >= step) {
                        told = part;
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
