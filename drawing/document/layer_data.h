// A layer of one page: its objects and properties. The same layer of the other pages has the same properties.
#pragma once

#include "drawing/document/object_data.h"

#pragma GCC visibility push(default)

class CLayerData final : public CObjBase {
public:
    enum Flags : uint32_t { visible = 1, locked = 2, printable = 4 };

    CStdServer* objects() const { return list.get(); }
    bool has(Flags flag) const { return flags & flag; }
    void copyProperties(const CLayerData& other);
    HRESULT WriteBeginRecord(IVnxRecordSink* sink, void* context, int index) const;

    std::string name; // names that begin with "@#!" are shown as texts of the user's language
    uint32_t flags = 0;
    int32_t userValue = 0;
    uint32_t number = 0; // the same layer has the same one on all pages, wherever it lies

private:
    const Holder<CStdServer> list = Holder<CStdServer>::take(new CStdServer);
};

inline CLayerData* layerOf(const CStdNode* node) { return node ? static_cast<CLayerData*>(node->data()) : nullptr; }

#pragma GCC visibility pop
