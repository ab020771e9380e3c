// Compound files: folders and streams within one file, in the standard format of such files.
//
// A file is read where it is asked for, and written as a whole: beside the old one and renamed over it, so the old file
// survives every failure. That happens at Commit, and without STGM_TRANSACTED also when the last reference to the root
// is released. Call Commit where a failure matters, Release can't report one. One writer at a time may have a file
// open; readers keep seeing the state that they opened. Callable from any thread.
#pragma once

#include <string>
#include <string_view>

#include "platform/objects/streams.h"

#pragma GCC visibility push(default)

class IEnumSTATSTG : public IUnknown {
public:
    static constexpr IID iid = {0xD, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual HRESULT Next(uint32_t count, STATSTG* elements, uint32_t* fetched) = 0; // S_FALSE: fewer than asked for
    virtual HRESULT Skip(uint32_t count) = 0;
    virtual HRESULT Reset() = 0;
    virtual HRESULT Clone(IEnumSTATSTG** copy) = 0;
};

// Names have at most 31 characters without / \ : ! and compare without regard to case.
class IStorage : public IUnknown {
public:
    static constexpr IID iid = {0xB, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual HRESULT CreateStream(std::string_view name, uint32_t mode, IStream** out) = 0;
    virtual HRESULT OpenStream(std::string_view name, uint32_t mode, IStream** out) = 0;
    // With STGM_TRANSACTED the changes below reach this storage only with the other one's Commit.
    virtual HRESULT CreateStorage(std::string_view name, uint32_t mode, IStorage** out) = 0;
    virtual HRESULT OpenStorage(std::string_view name, uint32_t mode, IStorage** out) = 0;
    virtual HRESULT CopyTo(IStorage* target) = 0; // adds to what is there; equal names are replaced
    virtual HRESULT Commit(uint32_t flags) = 0;
    virtual HRESULT Revert() = 0;                              // transacted: back to the last Commit
    virtual HRESULT EnumElements(IEnumSTATSTG** out) = 0;      // a snapshot
    virtual HRESULT DestroyElement(std::string_view name) = 0; // with all below it
    virtual HRESULT SetClass(const CLSID& classId) = 0;
    virtual HRESULT Stat(STATSTG* status, uint32_t flags) = 0;
};

// An empty path makes a file of its own in the temporary folder; with STGM_DELETEONRELEASE it never reaches the disk.
HRESULT StgCreateDocfile(const std::string& path, uint32_t mode, IStorage** out);
HRESULT StgOpenStorage(const std::string& path, uint32_t mode, IStorage** out);
HRESULT StgIsStorageFile(const std::string& path); // S_FALSE: another kind of file
HRESULT StgCreateDocfileOnILockBytes(ILockBytes* bytes, uint32_t mode, IStorage** out);
HRESULT StgOpenStorageOnILockBytes(ILockBytes* bytes, uint32_t mode, IStorage** out);

HRESULT ReadClassStg(IStorage* storage, CLSID* classId);
HRESULT WriteClassStg(IStorage* storage, const CLSID& classId);
// Names the kind of the content for other programs, in a stream "\1CompObj".
HRESULT WriteFmtUserTypeStg(IStorage* storage, UINT clipboardFormat, std::string_view userType);

// An object that keeps itself in a storage or a stream.
class IPersist : public IUnknown {
public:
    static constexpr IID iid = {0x10C, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual HRESULT GetClassID(CLSID* classId) = 0;
};

class IPersistStream : public IPersist {
public:
    static constexpr IID iid = {0x109, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual HRESULT IsDirty() = 0; // S_OK: changed
    virtual HRESULT Load(IStream* stream) = 0;
    virtual HRESULT Save(IStream* stream, bool clearDirty) = 0;
    virtual HRESULT GetSizeMax(uint64_t* size) = 0;
};

class IPersistStorage : public IPersist {
public:
    static constexpr IID iid = {0x10A, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual HRESULT IsDirty() = 0;
    virtual HRESULT InitNew(IStorage* storage) = 0;
    virtual HRESULT Load(IStorage* storage) = 0;
    virtual HRESULT Save(IStorage* storage, bool sameAsLoad) = 0;
    virtual HRESULT SaveCompleted(IStorage* storage) = 0;
    virtual HRESULT HandsOffStorage() = 0;
};

#pragma GCC visibility pop
