// Old drawings from anywhere. What opens must be written, and read again as the same.
#include <cstring>

#include "platform/base/memory_block.h"
#include "platform/objects/storage.h"
#include "v3_engine/document/document.h"
#include "v3_engine/document/streams.h"

namespace {
// Returns null if the bytes are not a compound file; the caller must check this.
Holder<IStorage> openFile(const uint8_t* data, size_t size) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, size);
    std::memcpy(BlockLock<uint8_t>(block).get(), data, size);
    Holder<ILockBytes> bytes;
    Holder<IStorage> storage;
    // True hands the block over: it is freed with the last reference to `bytes`, which the storage
    // shares.
    CreateILockBytesOnHGlobal(block, true, bytes.out());
    StgOpenStorageOnILockBytes(bytes.get(), STGM_READ | STGM_SHARE_EXCLUSIVE, storage.out());
    return storage;
}

// Looks at each object, moves it and takes it apart, as windows and commands would.
void use(CV3DocData& data) {
    // Paths are requested before and after the changes, so they are computed both from the data as
    // read and from changed geometry. The target of MapRect() has its right side at -3000, so it
    // mirrors the object too.
    for (const auto& page : data.pages) {
        data.GetContentBounds(*page);
        for (const auto& layer : (*page)->layers)
            for (const auto& object : (*layer)->objects.GetNodes()) {
                (*object)->GetPath();
                (*object)->Rotate({1000, 2000}, 30, nullptr);
                (*object)->ClearRotation();
                (*object)->MapRect({0, 0, 1000, 1000}, {0, 0, -3000, 500}, nullptr);
                (*object)->GetPath();
                data.ConvertToCurves({page, layer, object});
                (*object)->GetBounds();
            }
    }
}

Holder<IStorage> save(CV3Document& document) {
    Holder<IStorage> file;
    StgCreateDocfile("", STGM_CREATE | STGM_DELETEONRELEASE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE, file.out());
    // A document that could be opened must be writable; abort() makes the fuzzer report it.
    if (document.Save(file.get(), false) != S_OK) abort();
    return file;
}

// The comparison covers this one stream, not the other contents of the file.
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
    // Input that can't be opened is no finding. Other success codes than S_OK pass here, but not
    // when the saved file is loaded again.
    if (!file || FAILED(document->Load(file.get()))) return 0;
    const auto saved = save(*document);
    if (again->Load(saved.get()) != S_OK) abort();
    if (recordsOf(*saved) != recordsOf(*save(*again))) abort();
    // Comes after the comparison, since it changes the objects.
    use(*document->GetData());
    return 0;
}
