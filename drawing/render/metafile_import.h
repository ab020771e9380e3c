// Metafiles become shapes that can be edited.
#pragma once

#include "drawing/document/object_records.h"
#include "platform/base/types.h"

// The body of a record with a metafile. Whoever sends it gives the metafile away
// when the answer isn't negative.
struct MetafileReference {
    enum class Way : uint32_t {
        Group,       // its objects are one group
        Page,        // they lie on the page by themselves
        GroupInFrame // one group, in which nothing is seen outside of the record's frame
    };
    uint32_t isEnhanced = 0;
    Way way = Way::Group;
    const void* handle = nullptr; // HMETAFILE or HENHMETAFILE
    RECT extent;                  // of an old one: the window that its coordinates count in
};
static_assert(sizeof(MetafileReference) == 32);
constexpr uint32_t metafileReferenceStart = sizeof(ObjectRecordHead);

// Both put records of styles and curves into the sink, within the record's frame.
HRESULT ImportEmf(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags, void* context);
HRESULT ImportWmfAsEmf(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags, void* context);
