// Converts metafiles into editable shapes.
#pragma once

#include "drawing/document/object_records.h"
#include "platform/base/types.h"

// The body of a record with a metafile. If the call succeeds, the receiver owns the metafile.
struct MetafileReference {
    enum class Way : uint32_t {
        Group,       // all objects are members of one group
        Page,        // the objects aren't grouped
        GroupInFrame // one group, clipped to the record's frame
    };
    uint32_t isEnhanced = 0;
    Way way = Way::Group;
    const void* handle = nullptr; // HMETAFILE or HENHMETAFILE
    RECT extent;                  // old metafiles only: the window of their coordinates
};
static_assert(sizeof(MetafileReference) == 32);
constexpr uint32_t metafileReferenceStart = sizeof(ObjectRecordHead);

// Both send records of styles and curves to the sink, scaled to the record's frame.
HRESULT ImportEmf(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags, void* context);
HRESULT ImportWmfAsEmf(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags, void* context);
