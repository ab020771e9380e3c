// Fuzzes compound files: opens one and reads everything in it.
#include <algorithm>

#include "platform/base/memory_block.h"
#include "platform/objects/storage.h"

// Visits the elements depth first. It ignores their type and tries each name as a storage and then
// as a stream, so both ways of opening run for every kind of element.
static void readAll(IStorage* storage) {
    Holder<IEnumSTATSTG> elements;
    storage->EnumElements(elements.out());
    STATSTG element;
    while (elements->Next(1, &element, nullptr) == S_OK) {
        Holder<IStorage> below;
        Holder<IStream> stream;
        if (SUCCEEDED(storage->OpenStorage(element.name, STGM_READ, below.out()))) readAll(below.get());
        if (FAILED(storage->OpenStream(element.name, STGM_READ, stream.out()))) continue;
        uint8_t piece[4096];
        // Starts at 1 only to enter the loop; a read of 0 bytes or a failure ends it.
        for (uint32_t read = 1; read > 0;)
            if (FAILED(stream->Read(piece, sizeof piece, &read))) break;
    }
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, size);
    std::copy_n(data, size, BlockLock(block).get());
    Holder<ILockBytes> bytes;
    // With true, the block is freed together with the byte store.
    CreateILockBytesOnHGlobal(block, true, bytes.out());
    Holder<IStorage> storage;
    if (SUCCEEDED(StgOpenStorageOnILockBytes(bytes.get(), STGM_READ, storage.out()))) readAll(storage.get());
    return 0;
}
