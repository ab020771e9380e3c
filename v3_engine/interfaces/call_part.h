// The base class of the interfaces in this folder.
#pragma once

#include "platform/base/exported.h"
#include "v3_engine/document/change.h"
#include "v3_engine/document/document_part.h"

template <typename Interface>
class CallPart : public V3DocumentPart<Interface> {
public:
    using V3DocumentPart<Interface>::V3DocumentPart;

protected:
    using V3DocumentPart<Interface>::document;
    // Calls `work` with the document's data. Returns E_UNEXPECTED if the document is neither new nor loaded.
    template <typename Work>
    HRESULT with(const Work& work) const {
        CV3DocData* data = document.GetData();
        if (!data) return E_UNEXPECTED;
        return exported([&]() -> HRESULT { return work(*data); }, E_OUTOFMEMORY);
    }
};

// One line beside each class: const CallPartClass<IV3Objects, ObjectsPart> parts;
template <typename Interface, typename Part>
struct CallPartClass : V3PartClass {
    CallPartClass()
        : V3PartClass({Interface::iid, Interface::otherIid}, [](CV3Document& document) -> std::shared_ptr<V3Part> {
            return std::make_shared<Part>(document);
        }) {}
};
