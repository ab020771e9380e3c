// Objects that live inside a document component and share its references, so that none outlives the document.
#pragma once

#include "platform/objects/unknown.h"

// One of the interfaces by which the component itself is known.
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

// An object of its own to callers, which the document hands out.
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
