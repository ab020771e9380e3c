// The records in which drawings, or parts of them, travel: into files, to the clipboard, into undo steps. One is a
// single block that starts with this header; numbers are little-endian, offsets count from its start.
#pragma once

#include <cstring>

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

struct tagVNXTRANSPORTHEADER {
    uint32_t size = sizeof(tagVNXTRANSPORTHEADER); // of the whole record
    uint32_t type = 0;                             // a RecordCode, and flags from bit 30 up
    uint32_t reserved = 0;
    uint32_t references = 0; // styles that it refers to: their ids, and the roles that they play
    uint32_t referenceIds = 0;
    uint32_t referenceKinds = 0;
    int32_t ownStyle = -1; // of a style's record
};
static_assert(sizeof(tagVNXTRANSPORTHEADER) == 28);

enum RecordCode : uint32_t {
    recordPosition = 1, // where what follows is to go
    recordFillStyle = 10,
    recordTransparencyStyle = 11, // a fill that tells how much shines through
    recordPenStyle = 12,
    recordShadowStyle = 13,
    recordBitmapStyle = 14,
    recordArrowStyle = 15,
    recordFontStyle = 16,
    recordParagraphStyle = 17,
    recordTextStyle = 18,
    recordPreview = 30,
    recordPageBegin = 33,
    recordPageGuidelines = 34,
    recordPageEnd = 35,
    recordLayerBegin = 36,
    recordLayerEnd = 37,
    recordNamedView = 38,
    recordSettings = 39,
    recordPalette = 40,
    recordRectangle = 50,
    recordEllipse = 51,
    recordStar = 52,
    recordSimpleStar = 53,
    recordCurve = 54,
    recordBitmap = 55,
    recordMetafile = 57, // names one by its handle, so it never comes from outside
    recordParagraphText = 58,
    recordTable = 59,
    recordArtisticText = 60,
    recordForeignCurve = 61, // as a curve
    recordPageTexts = 62,
    recordGroupBegin = 65,
    recordContainerEnd = 66,
    recordBlendBegin = 67,
    recordApplyColor = 70, // these two change objects
    recordApplyStyles = 71,

    recordCodeMask = 0xFFFF,
    recordLocked = 0x10000,            // the object is
    recordFailureIgnored = 0x40000000, // whoever sends it doesn't mind
    recordInnerStyles = 0x80000000,    // the body names more styles than the table
};

class IVnxRecordSink : public IUnknown {
public:
    static constexpr IID iid = {0x0099CBF2, 0x343F, 0x11D3, {0x95, 0x38, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
    // The record stays the caller's; the sink may rewrite its style ids. The context is what BeginImport gave.
    enum PutFlags : uint32_t { toSelection = 1, selectInserted = 2, deselectFirst = 4 };
    virtual HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t flags, void* context) = 0;
    virtual HRESULT BeginImport(void** context, intptr_t owner) = 0;
    virtual HRESULT EndImport(void* context) = 0;
    virtual HRESULT SetImportOption(void* context, int option, intptr_t value) = 0;
};

#pragma GCC visibility pop

// A value inside a record that may come from outside: false when it doesn't lie inside of it.
template <typename Value>
bool readRecord(const tagVNXTRANSPORTHEADER& record, uint64_t offset, Value& value) {
    if (offset > record.size || record.size - offset < sizeof value) return false;
    std::memcpy(&value, reinterpret_cast<const char*>(&record) + offset, sizeof value);
    return true;
}
