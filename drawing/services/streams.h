// Bytes of a file or of a memory block, read and written in one way.
#pragma once

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

// For one thread at a time.
class IVnxStream : public IUnknown {
public:
    static constexpr IID iid = {0x0099CBF3, 0x343F, 0x11D3, {0x95, 0x38, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
    enum Origin { fromStart, fromHere, fromEnd };
    enum Code { isAtEnd = 1, savePosition = 4, restorePosition = 5 };
    // S_FALSE when a file ends earlier; a memory block gives all or E_FAIL.
    virtual HRESULT Read(void* buffer, uint32_t length, uint32_t* count) = 0;
    virtual HRESULT Write(const void* data, uint32_t length, uint32_t* count) = 0;
    virtual HRESULT Seek(int64_t offset, int origin, int64_t* position) = 0;
    virtual HRESULT Tell(int64_t* position) = 0;
    virtual HRESULT Command(int code) = 0; // isAtEnd: S_OK at the end, else S_FALSE
};

extern "C" {
// Writes a new file beside the path. It takes the place of an old one when KmfCommitFileStream has succeeded; without
// that call nothing has happened.
HRESULT KmfCreateFileStream(const char* path, IVnxStream** out);
HRESULT KmfCommitFileStream(IVnxStream* stream); // fails when any write did; the stream can't be used afterwards

// On a memory block, which the stream takes over, or on a new one (null). The cookie is for KmfGetHGlobalInStream,
// which hands the block out (null: leaves it with the stream).
HRESULT KmfOpenStreamOnHGlobal(IVnxStream** out, HGLOBAL memory, uintptr_t* cookie);
HRESULT KmfGetHGlobalInStream(uintptr_t cookie, HGLOBAL* memory);
}
#pragma GCC visibility pop

HRESULT OpenFileStreamForRead(const char* path, IVnxStream** out);
