// The base class of objects that implement component interfaces: it counts references and implements QueryInterface().
#pragma once

#include <atomic>
#include <tuple>

#include "platform/objects/unknown.h"

// A new object has one reference, which belongs to its creator: Holder<T>::take(new T).
template <typename... Interfaces>
class Component : public Interfaces... {
public:
    Component() = default;
    Component(const Component&) = delete;
    Component& operator=(const Component&) = delete;

    HRESULT QueryInterface(const IID& id, void** out) override {
        if (!out) return E_POINTER;
        using First = std::tuple_element_t<0, std::tuple<Interfaces...>>;
        *out = id == IUnknown::iid ? static_cast<IUnknown*>(static_cast<First*>(this)) : nullptr;
        ((*out = !*out && id == Interfaces::iid ? static_cast<Interfaces*>(this) : *out), ...);
        if (!*out) return E_NOINTERFACE;
        AddRef();
        return S_OK;
    }
    uint32_t AddRef() override { return ++references; }
    uint32_t Release() override {
        uint32_t left = --references;
        if (left == 0) delete this;
        return left;
    }

protected:
    virtual ~Component() = default;
    // For tables of objects that may be about to be destroyed: returns false if there is no reference left.
    bool tryAddRef() {
        uint32_t held = references;
        while (held > 0 && !references.compare_exchange_weak(held, held + 1)) {
        }
        return held > 0;
    }

private:
    std::atomic<uint32_t> references = 1;
};
