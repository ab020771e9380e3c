// Compound files: storages and streams within one file, in the standard format.
//
// Data are read when they are needed. The file is always written as a whole: beside the old one, which is then
// replaced, so that the old file survives every failure. That happens on Commit() and, without STGM_TRANSACTED, also
// when the last reference to the root is released. Release() can't report a failure, so call Commit() where it matters.
// Only one writer can have a file open; readers keep seeing the state that they have opened. All functions may be
// called from any thread.
#pragma once

#include <string>
#include <string_view>

#include "platform/objects/streams.h"

#pragma GCC visibility push(default)

class IEnumSTATSTG : public IUnknown {
public:
    static constexpr IID iid = {0xD, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    // S_FALSE: there were fewer elements than requested.
    virtual HRESULT Next(uint32_t count, STATSTG* elements, uint32_t* fetched) = 0;
    virtual HRESULT Skip(uint32_t count) = 0;
    virtual HRESULT Reset() = 0;
    virtual HRESULT Clone(IEnumSTATSTG** copy) = 0;
};

// Names have up to 31 characters, without / \ : and !, and ignore case.
class IStorage : public IUnknown {
public:
    static constexpr IID iid = {0xB, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual HRESULT CreateStream(std::string_view name, uint32_t mode, IStream** out) = 0;
    virtual HRESULT OpenStream(std::string_view name, uint32_t mode, IStream** out) = 0;
    // With STGM_TRANSACTED, changes inside the new storage become part of this one only by the new storage's Commit().
    virtual HRESULT CreateStorage(std::string_view name, uint32_t mode, IStorage** out) = 0;
    virtual HRESULT OpenStorage(std::string_view name, uint32_t mode, IStorage** out) = 0;
    // Keeps other elements of the target and replaces those with the same name.
    virtual HRESULT CopyTo(IStorage* target) = 0;
    virtual HRESULT Commit(uint32_t flags) = 0;
    virtual HRESULT Revert() = 0;                         // only if transacted: restores the state of the last Commit()
    virtual HRESULT EnumElements(IEnumSTATSTG** out) = 0; // enumerates a copy of the list
    virtual HRESULT DestroyElement(std::string_view name) = 0; // including everything inside
    virtual HRESULT SetClass(const CLSID& classId) = 0;
    virtual HRESULT Stat(STATSTG* status, uint32_t flags) = 0;
};

// With an empty path, the file is created in the temporary folder; with STGM_DELETEONRELEASE it exists only in memory.
HRESULT StgCreateDocfile(const std::string& path, uint32_t mode, IStorage** out);
HRESULT StgOpenStorage(const std::string& path, uint32_t mode, IStorage** out);
HRESULT StgIsStorageFile(const std::string& path); // S_FALSE: it isn't a compound file
HRESULT StgCreateDocfileOnILockBytes(ILockBytes* bytes, uint32_t mode, IStorage** out);
HRESULT StgOpenStorageOnILockBytes(ILockBytes* bytes, uint32_t mode, IStorage** out);

HRESULT ReadClassStg(IStorage* storage, CLSID* classId);
HRESULT WriteClassStg(IStorage* storage, const CLSID& classId);

// The interfaces of objects that save themselves to a storage or a stream.
class IPersist : public IUnknown {
public:
    static constexpr IID iid = {0x10C, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual HRESULT GetClassID(CLSID* classId) = 0;
};

class IPersistStream : public IPersist {
public:
    static constexpr IID iid = {0x109, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual HRESULT IsDirty() = 0; // S_OK: it has changed since the last save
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
