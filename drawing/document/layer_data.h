// A layer of one page with its objects and properties. Every page has the same layers with the same properties.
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

    std::string name; // names that begin with "@#!" are ids of translated texts
    uint32_t flags = 0;
    int32_t userValue = 0;
    uint32_t number = 0; // identifies the layer on all pages, independent of its position

private:
    const Holder<CStdServer> list = Holder<CStdServer>::take(new CStdServer);
};

inline CLayerData* layerOf(const CStdNode* node) { return node ? static_cast<CLayerData*>(node->data()) : nullptr; }

#pragma GCC visibility pop
