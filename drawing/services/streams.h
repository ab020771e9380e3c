// Streams on files and memory blocks.
#pragma once

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

// To be used by one thread at a time.
class IVnxStream : public IUnknown {
public:
    static constexpr IID iid = {0x0099CBF3, 0x343F, 0x11D3, {0x95, 0x38, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
    enum Origin { fromStart, fromHere, fromEnd };
    enum Code { isAtEnd = 1, savePosition = 4, restorePosition = 5 };
    // At the end of a file it returns S_FALSE with fewer bytes. A memory block returns all bytes or E_FAIL.
    virtual HRESULT Read(void* buffer, uint32_t length, uint32_t* count) = 0;
    virtual HRESULT Write(const void* data, uint32_t length, uint32_t* count) = 0;
    virtual HRESULT Seek(int64_t offset, int origin, int64_t* position) = 0;
    virtual HRESULT Tell(int64_t* position) = 0;
    virtual HRESULT Command(int code) = 0; // isAtEnd returns S_OK at the end, else S_FALSE
};

extern "C" {
// Writes to a temporary file beside the path. KmfCommitFileStream() replaces the existing file by it; without that call
// the existing file isn't changed.
HRESULT KmfCreateFileStream(const char* path, IVnxStream** out);
HRESULT KmfCommitFileStream(IVnxStream* stream); // fails if any write has failed; afterwards the stream can't be used

// Uses a memory block, which the stream takes over, or a new one if it is null. `cookie` identifies the stream for
// KmfGetHGlobalInStream(), which returns the block. If its `memory` is null, the stream keeps the block.
HRESULT KmfOpenStreamOnHGlobal(IVnxStream** out, HGLOBAL memory, uintptr_t* cookie);
HRESULT KmfGetHGlobalInStream(uintptr_t cookie, HGLOBAL* memory);
}
#pragma GCC visibility pop

HRESULT OpenFileStreamForRead(const char* path, IVnxStream** out);
