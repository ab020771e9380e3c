// Damaged and malicious files. What can be opened must be written and read again without a difference, and can be
// converted to a drawing of today.
#include <cstring>

#include "common/components/drawing_library.h"
#include "common/drawing/files.h"
#include "common/drawing/mapper.h"
#include "drawing/geometry/matrix.h"
#include "drawing/painting/canvas.h"
#include "platform/base/memory_block.h"
#include "platform/objects/storage.h"
#include "v3_engine/conversion/document_conversion.h"
#include "v3_engine/document/document.h"
#include "v3_engine/document/streams.h"
#include "v3_engine/painting/painter.h"

namespace {
// Copies the bytes into a movable global block, because a byte array can be laid over an HGLOBAL
// only. The result is null if the bytes are no compound file; the entry function tests for that
// instead of this one.
Holder<IStorage> openFile(const uint8_t* data, size_t size) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, size);
    std::memcpy(BlockLock<uint8_t>(block).get(), data, size);
    Holder<ILockBytes> bytes;
    Holder<IStorage> storage;
    // With true, the byte array owns the block and frees it on its last release. The storage keeps
    // a reference to the array, so the memory outlives this function.
    CreateILockBytesOnHGlobal(block, true, bytes.out());
    StgOpenStorageOnILockBytes(bytes.get(), STGM_READ | STGM_SHARE_EXCLUSIVE, storage.out());
    return storage;
}

void convert(const CV3DocData& data) {
    // Opened once for the whole process, since the fuzzer calls the entry function again and
    // again.
    static const bool hasLibrary = bool(DrawingLibrary::open());
    const DrawingLibrary::Call library;
    Holder<IUnknown> document;
    if (!hasLibrary || library->CreateDocument(document.out(), nullptr, nullptr) != S_OK) abort();
    const auto file = Holder<IVnxDocumentFile>::query(document.get());
    CRecordTarget* target = nullptr;
    file->CreateImportTarget(&target);
    V3Conversion conversion(*file, target);
    sendDocument(data, conversion, {}, [](float) { return true; });
    file->FreeTarget(target);
}

void paint(const CV3DocData& data, const CV3PageNode& page) {
    constexpr int size = 100; // pixels
    const Canvas canvas(size, size);
    const RECT area = data.GetMeasure().page;
    // The subtraction is done in double, so extreme coordinates can't overflow, and an empty or
    // reversed page counts as 1 wide. A page from x = 400 to 2400 gives 100 / 2000 = 0.05 and a
    // shift of -20, which puts its left edge at pixel 0.
    const double zoom = size / std::max(double(area.right) - area.left, 1.0);
    const tagTRANSFORMMATRIX2D matrix = {zoom, 0, 0, zoom, -area.left * zoom, -area.top * zoom};
    const DrawDevice device;
    Holder<IVnxMapper> mapper;
    Holder<IVnxDrawContext> context;
    KmfCreateMapper(mapper.out(), &matrix);
    KmfCreateDrawContext(context.out(), canvas.dc(), mapper.get(), nullptr, &device);
    CV3Painter painter(*context, area);
    for (const auto& layer : page->layers)
        for (const auto& object : (*layer)->objects)
            painter.Paint(*object->object);
}

// Reads, moves and converts each object, as windows and commands would.
void use(CV3DocData& data) {
    // Bounds and picture are taken before the objects of this page are changed. The changes then
    // build on each other: the target rectangle is reversed, so 1000 units of width become -3000,
    // a mirrored shape.
    for (const auto& page : data.pages) {
        data.GetContentBounds(*page);
        paint(data, *page);
        for (const auto& layer : (*page)->layers)
            for (const auto& object : (*layer)->objects.GetNodes()) {
                (*object)->GetPath();
                (*object)->Rotate({1000, 2000}, 30, nullptr);
                (*object)->ClearRotation();
                (*object)->MapRect({0, 0, 1000, 1000}, {0, 0, -3000, 500}, nullptr);
                (*object)->GetPath();
                // The bounds afterwards are read through the node, so they belong to whatever
                // object it holds by then.
                data.ConvertToCurves({page, layer, object});
                (*object)->GetBounds();
            }
    }
}

Holder<IStorage> save(CV3Document& document) {
    Holder<IStorage> file;
    StgCreateDocfile("", STGM_CREATE | STGM_DELETEONRELEASE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE, file.out());
    if (document.Save(file.get(), false) != S_OK) abort();
    return file;
}

std::vector<uint8_t> recordsOf(IStorage& file) {
    std::vector<uint8_t> bytes;
    readStream(file, "Vionex_doc.kmf", bytes);
    return bytes;
}
} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const auto file = openFile(data, size);
    const auto document = Holder<CV3Document>::take(new CV3Document),
               again = Holder<CV3Document>::take(new CV3Document);
    // Input that can't be opened is no failure. Any success code will do here, but the file saved
    // from it must load with exactly S_OK.
    if (!file || FAILED(document->Load(file.get()))) return 0;
    const auto saved = save(*document);
    if (again->Load(saved.get()) != S_OK) abort();
    // Compares the first saved file with the second, not with the input, which may be damaged and
    // needn't match. This has to come before `use`, which changes the data.
    if (recordsOf(*saved) != recordsOf(*save(*again))) abort();
    convert(*document->GetData());
    use(*document->GetData());
    return 0;
}
