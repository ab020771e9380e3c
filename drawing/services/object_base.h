// The base of everything that node lists keep: counts references, and starts with one that belongs to the creator.
#pragma once

#include <atomic>

#include "platform/base/types.h"
#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

class CObjBase {
public:
    CObjBase() = default;
    CObjBase(const CObjBase& other) // a copy has references of its own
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

    // For tables of living objects, whose entries may be on their way out: false = nobody holds it any more.
    bool tryAddRef();

protected:
    CObjBase* parent = nullptr;
    uint32_t value = 0; // what a derived class likes

private:
    std::atomic<uint32_t> references = 1;
};

#pragma GCC visibility pop
