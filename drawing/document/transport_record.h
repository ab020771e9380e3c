// Records transport drawings, or parts of them, into files, to the clipboard and into undo steps. A record is a single
// block that begins with this header. Numbers are little-endian, offsets count from its beginning.
#pragma once

#include <cstring>

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

struct tagVNXTRANSPORTHEADER {
    uint32_t size = sizeof(tagVNXTRANSPORTHEADER); // of the whole record
    uint32_t type = 0;                             // a RecordCode, and flags from bit 30 up
    uint32_t reserved = 0;
    uint32_t references = 0; // number of styles that it refers to, and the offsets of their ids and roles
    uint32_t referenceIds = 0;
    uint32_t referenceKinds = 0;
    int32_t ownStyle = -1; // id of the style in a style's record
};
static_assert(sizeof(tagVNXTRANSPORTHEADER) == 28);

enum RecordCode : uint32_t {
    recordPosition = 1, // the position for the records that follow
    recordFillStyle = 10,
    recordTransparencyStyle = 11, // a fill whose brightness is the transparency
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
    recordMetafile = 57, // contains a handle, so it is never accepted from outside
    recordParagraphText = 58,
    recordTable = 59,
    recordArtisticText = 60,
    recordForeignCurve = 61, // imported as a curve
    recordPageTexts = 62,
    recordGroupBegin = 65,
    recordContainerEnd = 66,
    recordBlendBegin = 67,
    recordApplyColor = 70, // this one and the next change existing objects
    recordApplyStyles = 71,

    recordCodeMask = 0xFFFF,
    recordLocked = 0x10000,            // the object is locked
    recordFailureIgnored = 0x40000000, // the sender ignores a failure
    recordInnerStyles = 0x80000000,    // the body refers to more styles than the table
};

class IVnxRecordSink : public IUnknown {
public:
    static constexpr IID iid = {0x0099CBF2, 0x343F, 0x11D3, {0x95, 0x38, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
    // The caller keeps the record; the sink may change its style ids. `context` comes from BeginImport().
    enum PutFlags : uint32_t { toSelection = 1, selectInserted = 2, deselectFirst = 4 };
    virtual HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t flags, void* context) = 0;
    virtual HRESULT BeginImport(void** context, intptr_t owner) = 0;
    virtual HRESULT EndImport(void* context) = 0;
    virtual HRESULT SetImportOption(void* context, int option, intptr_t value) = 0;
};

#pragma GCC visibility pop

// Reads a value from a record that may be damaged: returns false if it isn't completely inside.
template <typename Value>
bool readRecord(const tagVNXTRANSPORTHEADER& record, uint64_t offset, Value& value) {
    if (offset > record.size || record.size - offset < sizeof value) return false;
    std::memcpy(&value, reinterpret_cast<const char*>(&record) + offset, sizeof value);
    return true;
}
