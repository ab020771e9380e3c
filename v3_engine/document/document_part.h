// For interfaces of the document that are implemented in folders above this one. The document owns such an object, and
// both share one reference count:
//     class Views final : public V3DocumentPart<IV3Views> { ... };
//     const V3PartClass views({IV3Views::iid}, [](CV3Document& document) -> std::shared_ptr<V3Part> {
//         return std::make_shared<Views>(document);
//     });
#pragma once

#include <memory>
#include <vector>

#include "v3_engine/document/document.h"

class V3Part {
public:
    virtual ~V3Part() = default;
    virtual void* GetInterface() = 0;
};

template <typename Interface>
class V3DocumentPart : public Interface, public V3Part {
public:
    explicit V3DocumentPart(CV3Document& document)
        : document(document) {}
    void* GetInterface() final { return static_cast<Interface*>(this); }
    HRESULT QueryInterface(const IID& id, void** out) final { return document.QueryInterface(id, out); }
    uint32_t AddRef() final { return document.AddRef(); }
    uint32_t Release() final { return document.Release(); }

protected:
    CV3Document& document;
};

struct V3PartClass {
    using Make = std::shared_ptr<V3Part> (*)(CV3Document&);
    V3PartClass(std::vector<IID> ids, Make make); // all identifiers by which callers can query it
};
