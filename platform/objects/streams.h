// Streams for memory and files, and byte arrays for compound files.
#pragma once

#include <span>
#include <string>

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

enum StorageMode : uint32_t {
    STGM_READ = 0,
    STGM_WRITE = 1,
    STGM_READWRITE = 2,
    STGM_SHARE_EXCLUSIVE = 0x10,
    STGM_SHARE_DENY_WRITE = 0x20,
    STGM_SHARE_DENY_READ = 0x30,
    STGM_SHARE_DENY_NONE = 0x40,
    STGM_CREATE = 0x1000, // replaces an existing element; without this flag that is an error
    STGM_TRANSACTED = 0x10000,
    STGM_DELETEONRELEASE = 0x4000000
};

constexpr HRESULT STG_E_INVALIDFUNCTION = HRESULT(0x80030001);
constexpr HRESULT STG_E_FILENOTFOUND = HRESULT(0x80030002);
constexpr HRESULT STG_E_PATHNOTFOUND = HRESULT(0x80030003);
constexpr HRESULT STG_E_ACCESSDENIED = HRESULT(0x80030005);
constexpr HRESULT STG_E_INSUFFICIENTMEMORY = HRESULT(0x80030008);
constexpr HRESULT STG_E_INVALIDPOINTER = HRESULT(0x80030009);
constexpr HRESULT STG_E_WRITEFAULT = HRESULT(0x8003001D);
constexpr HRESULT STG_E_READFAULT = HRESULT(0x8003001E);
constexpr HRESULT STG_E_SHAREVIOLATION = HRESULT(0x80030020);
constexpr HRESULT STG_E_FILEALREADYEXISTS = HRESULT(0x80030050);
constexpr HRESULT STG_E_INVALIDPARAMETER = HRESULT(0x80030057);
constexpr HRESULT STG_E_MEDIUMFULL = HRESULT(0x80030070);
constexpr HRESULT STG_E_INVALIDHEADER = HRESULT(0x800300FB); // the file isn't a compound file
constexpr HRESULT STG_E_INVALIDNAME = HRESULT(0x800300FC);
constexpr HRESULT STG_E_REVERTED = HRESULT(0x80030102); // the parent storage was reverted, or its file was closed
constexpr HRESULT STG_E_DOCFILECORRUPT = HRESULT(0x80030109);
constexpr HRESULT STG_E_DOCFILETOOLARGE = HRESULT(0x80030111);

// A stream for a memory block, which grows as needed. If the block is null, a new one is created. With deleteOnRelease,
// the stream owns the block.
HRESULT CreateStreamOnHGlobal(HGLOBAL block, bool deleteOnRelease, IStream** out);
HRESULT GetHGlobalFromStream(IStream* stream, HGLOBAL* out); // only for streams created by the function above
// The stream doesn't copy the bytes: they must exist as long as the stream and its clones.
HRESULT CreateStreamOnMemory(std::span<const uint8_t> bytes, IStream** out);
// With STGM_CREATE, the file is created or emptied; otherwise it must exist.
HRESULT CreateStreamOnFile(const std::string& path, uint32_t mode, IStream** out);

class ILockBytes : public IUnknown {
public:
    static constexpr IID iid = {0xA, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    // At the end it reads fewer bytes and succeeds.
    virtual HRESULT ReadAt(uint64_t offset, void* buffer, uint32_t count, uint32_t* read) = 0;
    virtual HRESULT WriteAt(uint64_t offset, const void* buffer, uint32_t count, uint32_t* written) = 0;
    virtual HRESULT Flush() = 0;
    virtual HRESULT SetSize(uint64_t size) = 0;
    virtual HRESULT Stat(STATSTG* status, uint32_t flags) = 0;
};
HRESULT CreateILockBytesOnHGlobal(HGLOBAL block, bool deleteOnRelease, ILockBytes** out);
HRESULT GetHGlobalFromILockBytes(ILockBytes* bytes, HGLOBAL* out);

#pragma GCC visibility pop
