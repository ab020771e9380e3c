// The basic interfaces of components: reference-counted objects whose interfaces are requested by identifier.
#pragma once

#include <string>
#include <utility>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

// Each interface has its identifier as the static member iid.
class IUnknown {
public:
    static constexpr IID iid = {0, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual HRESULT QueryInterface(const IID& id, void** out) = 0; // sets *out to null on failure
    virtual uint32_t AddRef() = 0;
    virtual uint32_t Release() = 0;

protected:
    ~IUnknown() = default; // not virtual and not public: objects are destroyed by Release()
};

class IClassFactory : public IUnknown {
public:
    static constexpr IID iid = {1, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual HRESULT CreateInstance(IUnknown* outer, const IID& id, void** out) = 0;
    virtual HRESULT LockServer(bool lock) = 0;
};

enum STREAM_SEEK : uint32_t { STREAM_SEEK_SET = 0, STREAM_SEEK_CUR = 1, STREAM_SEEK_END = 2 };

enum StorageType : uint32_t { STGTY_STORAGE = 1, STGTY_STREAM = 2, STGTY_LOCKBYTES = 3 };
enum : uint32_t { STATFLAG_DEFAULT = 0, STATFLAG_NONAME = 1 };

struct STATSTG {
    std::string name;  // name of the element, for a whole file its path; empty with STATFLAG_NONAME
    uint32_t type = 0; // StorageType
    uint64_t cbSize = 0;
    FILETIME mtime, ctime, atime;
    CLSID clsid;
};

class IStream : public IUnknown {
public:
    static constexpr IID iid = {0xC, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    // At the end it reads fewer bytes and succeeds, so check the count, too.
    virtual HRESULT Read(void* buffer, uint32_t count, uint32_t* read) = 0;
    virtual HRESULT Write(const void* buffer, uint32_t count, uint32_t* written) = 0;
    virtual HRESULT Seek(int64_t move, uint32_t origin, uint64_t* newPosition) = 0;
    virtual HRESULT SetSize(uint64_t size) = 0;
    virtual HRESULT CopyTo(IStream* target, uint64_t count, uint64_t* read, uint64_t* written) = 0;
    virtual HRESULT Commit(uint32_t flags) = 0;
    virtual HRESULT Revert() = 0;
    virtual HRESULT Stat(STATSTG* status, uint32_t flags) = 0;
    virtual HRESULT Clone(IStream** copy) = 0;
};

#pragma GCC visibility pop

// Owns one reference. Holder<T>::take() takes over a reference that was added before.
template <typename T>
class Holder {
public:
    Holder() = default;
    Holder(T* object)
        : held(object) {
        if (held) held->AddRef();
    }
    Holder(const Holder& other)
        : Holder(other.held) {}
    Holder(Holder&& other) noexcept
        : held(std::exchange(other.held, nullptr)) {}
    ~Holder() { reset(); }
    Holder& operator=(Holder other) noexcept {
        std::swap(held, other.held);
        return *this;
    }

    static Holder take(T* object) {
        Holder holder;
        holder.held = object;
        return holder;
    }
    // Requests this interface from a component; empty if it doesn't have it.
    static Holder query(IUnknown* from) {
        Holder holder;
        if (from) from->QueryInterface(T::iid, holder.outVoid());
        return holder;
    }

    void reset() {
        if (T* old = std::exchange(held, nullptr)) old->Release();
    }
    T* get() const { return held; }
    T* operator->() const { return held; }
    T& operator*() const { return *held; }
    explicit operator bool() const { return held; }
    T* release() { return std::exchange(held, nullptr); }
    // For functions that return an object through a parameter.
    T** out() {
        reset();
        return &held;
    }
    void** outVoid() { return reinterpret_cast<void**>(out()); }

private:
    T* held = nullptr;
};
