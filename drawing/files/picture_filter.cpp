// Imports photographs and all other pictures that the imaging library can read. Each becomes one object. The drawing
// stores the original file.
#include <algorithm>

#include "KVect5Res_files_ids.h"
#include "drawing/document/document_filter.h"
#include "drawing/document/object_records.h"
#include "drawing/files/filter_format.h"
#include "drawing/objects/picture_record.h"
#include "drawing/services/class_table.h"
#include "imaging/core/formats.h"
#include "imaging/core/owned_image.h"
#include "imaging/metadata/photograph.h"
#include "platform/base/exported.h"
#include "platform/objects/component.h"

namespace {
// Turns a picture file into two records, a style that holds the path and an object that shows it,
// and hands them to the host. The format tells the registry which files it takes and names the
// filter by this id, under which the class table creates it. Open must come before ImportPage,
// because it keeps the path that the import works with.
constexpr CLSID CLSID_VnxPictureFilter = classIds::service(0x83D40FCD);

// The size of the upright picture. Only photographs know it without decoding.
SIZE sizeOf(const std::string& path) {
    KblPhotograph photograph(path.c_str());
    // A width of zero means that the size isn't known yet, and the picture is decoded to find it.
    if (const SIZE size = photograph.size(); size.cx > 0) return size;
    const OwnedImage image(photograph.atLeast(0, 0));
    // A picture that can't be read has an empty size, which makes the import fail.
    return image ? SIZE{KBLWidth(image.get()), KBLHeight(image.get())} : SIZE();
}

class CPictureFilter final : public Component<IVnxDocFilter> {
public:
    HRESULT Open(IVnxDocumentFile*, IVnxProgress*, const CSourceRef* source, intptr_t, uint32_t* flags,
                 void**) override {
        // The flags are required too, because a bit is added to what the caller has already set.
        if (!source || source->kind != CSourceRef::file || !flags) return E_INVALIDARG;
        path = source->path;
        *flags |= tagVNXOPENRECORD::fitHalfPage; // photographs have no size on paper
        return S_OK;
    }
    HRESULT Prepare(intptr_t, uint32_t*, void*) override { return S_OK; }
    // The caller may leave out any of the results by passing null.
    HRESULT GetDocumentInfo(int* pages, int* hasPages, int* units, uint32_t*, void*) override {
        if (pages) *pages = 1;
        if (hasPages) *hasPages = false;
        // 96 pixels measure 265 * 96 = 25440 units.
        if (units) *units = unitsPerPixel * 96;
        return S_OK;
    }
    HRESULT GetPageInfo(int, int*, int*, int*, uint32_t*, void*) override { return E_NOTIMPL; }
    HRESULT SetOption(int, intptr_t, uint32_t*, void*) override { return S_FALSE; }

    HRESULT ImportPage(IVnxDocumentFile* host, CRecordTarget* target, const RECT*, const tagVNXOPENRECORD*,
                       const POINT*, uint32_t*, void*) override {
        if (!host || !target) return E_INVALIDARG;
        return exported(
            [&] {
                const SIZE size = sizeOf(path);
                // Checked before the first record is put, so a file that can't be read leaves
                // nothing behind in the document.
                if (size.cx < 1 || size.cy < 1) return E_FAIL;
                RecordBlock style = styleRecord();
                // The host writes the id of the new style into this record. The reference below
                // needs it, so the style goes first and its block must stay alive until then.
                if (const HRESULT result = host->PutRecord(style.header(), 0, target); FAILED(result)) return result;
                const StyleReference references[] = {{style.header()->ownStyle, bitmapRole}};
                // A picture of 300 by 200 pixels gets a frame of 79500 by 53000 units.
                const ObjectFrame frame = frameAround({0, 0, size.cx * unitsPerPixel, size.cy * unitsPerPixel});
                // The temporary record lives until the call has returned, so the pointer to its
                // header stays valid throughout.
                return host->PutRecord(makeShapeRecord(recordBitmap, frame, BitmapBody(), references).header(), 0,
                                       target);
            },
            E_OUTOFMEMORY);
    }
    HRESULT Close(uint32_t*, void*) override { return S_OK; }

private:
    static constexpr int unitsPerPixel = 265;

    // Builds the style's record: byte 36 holds the place of the path, which begins at byte 40, and
    // one more byte is kept for the closing zero. The path /a.jpg has 6 characters and gives 47
    // bytes.
    RecordBlock styleRecord() const {
        constexpr uint32_t pathPlace = 36, head = 40;
        const auto size = uint32_t(head + path.size() + 1);
        RecordBlock record(size);
        RecordWriter writer(record.data(), recordBitmapStyle, size);
        writer.header()->reserved = uint32_t(PictureSource::path);
        writer.put(pathPlace, head);
        writer.putBytes(head, path.data(), path.size());
        return record;
    }
    std::string path;
};
const LibraryClasses classes{{CLSID_VnxPictureFilter, makeComponent<CPictureFilter>}};

class CPictureFormat final : public CFilterFormat {
public:
    explicit CPictureFormat(std::string extensions)
        : CFilterFormat(CLSID_VnxPictureFilter, KVect5Res_ids::PictureFiles, std::move(extensions)) {}

    uint32_t GetCategory() override { return 1; } // pictures
    uint32_t GetFlags() override { return imports; }
    // Zero means that the imaging library recognizes the file. Sources that aren't files are
    // declined, just as the filter's Open declines them.
    int Probe(const CSourceRef* source) override {
        return source && source->kind == CSourceRef::file && KBLGetFormatFile(source->path.c_str()) ? 0 : 1;
    }
};

Holder<IVnxFormat> makePictureFormat() {
    std::string extensions;
    KblFormatRecord format;
    // The enumeration ends at the first index without a format. Each extension but the first is
    // preceded by a semicolon, so three formats give a list like a;b;c.
    for (int i = 0; KBLEnumerateImportFormats(i, &format); ++i)
        extensions += (i ? ";" : "") + std::string(format.extension);
    return Holder<IVnxFormat>::take(new CPictureFormat(extensions));
}
const LibraryFormats formats{makePictureFormat};
} // namespace
