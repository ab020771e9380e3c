// The base of all objects in node lists. Counts references; the creator owns the first one.
#pragma once

#include <atomic>

#include "platform/base/types.h"
#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

class CObjBase {
public:
    CObjBase() = default;
    CObjBase(const CObjBase& other) // references aren't copied
        : parent(other.parent)
        , value(other.value) {}
    CObjBase& operator=(const CObjBase& other) {
        parent = other.parent;
        value = other.value;
        return *this;
    }
    virtual ~CObjBase() = default;

    virtual uint32_t AddRef() { return ++references; }
    virtual uint32_t Release() {
        const uint32_t left = --references;
        if (left == 0) delete this;
        return left;
    }
    virtual void SetParent(CObjBase* owner) { parent = owner; } // borrowed
    CObjBase* GetParent() const { return parent; }

    // For tables of objects that may be about to be destroyed. Returns false if there is no reference any more.
    bool tryAddRef();

protected:
    CObjBase* parent = nullptr;
    uint32_t value = 0; // for use by derived classes

private:
    std::atomic<uint32_t> references = 1;
};

#pragma GCC visibility pop
