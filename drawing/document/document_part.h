// Objects inside a document component. They share its reference count, so that the component lives as long as any of
// them is used.
#pragma once

#include "platform/objects/unknown.h"

// An interface of the component itself: QueryInterface() is the component's.
template <typename Interface>
class DocumentPart : public Interface {
public:
    explicit DocumentPart(IUnknown& component)
        : component(component) {}
    DocumentPart(const DocumentPart&) = delete;
    DocumentPart& operator=(const DocumentPart&) = delete;

    HRESULT QueryInterface(const IID& id, void** out) override { return component.QueryInterface(id, out); }
    uint32_t AddRef() final { return component.AddRef(); }
    uint32_t Release() final { return component.Release(); }

protected:
    ~DocumentPart() = default;

private:
    IUnknown& component;
};

// A separate object for callers: QueryInterface() offers only this interface.
template <typename Interface>
class DocumentMember : public DocumentPart<Interface> {
public:
    using DocumentPart<Interface>::DocumentPart;

    HRESULT QueryInterface(const IID& id, void** out) final {
        if (!out) return E_POINTER;
        *out = id == IUnknown::iid || id == Interface::iid ? static_cast<Interface*>(this) : nullptr;
        if (!*out) return E_NOINTERFACE;
        this->AddRef();
        return S_OK;
    }

protected:
    ~DocumentMember() = default;
};
