// The format of the records of drawing objects, and functions to build them. Objects, tools and converters use them. A
// record consists of a head, a body that depends on the kind, and the ids of the styles.
#pragma once

#include <array>
#include <optional>
#include <span>

#include "common/drawing/colors.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/record_block.h"
#include "drawing/geometry/packed_outline.h"
#include "drawing/geometry/reach.h"

using ObjectFrame = std::array<POINT, 4>; // the corners around an object, in order; may be rotated or distorted

struct ObjectRecordHead {
    tagVNXTRANSPORTHEADER header;
    int32_t width = 0, height = 0; // size of the box around the frame; of a text: of the frame itself
    ObjectFrame frame;
};
static_assert(sizeof(ObjectRecordHead) == 68);

// ---- bodies, which follow the head ----------------------------------------------------------------------------------

struct RectangleBody {
    uint32_t corner = 1; // CornerKind
    float roundness = 0; // relative to half the shortest side
};
struct EllipseBody {
    float start = 0, end = 0; // radians; a full ellipse if both are equal
    int32_t open = 0;         // 1: an arc, 0: a pie
};
struct StarBody { // followed by one period of the rim: its nodes and their flags
    uint32_t arms = 0, nodes = 0;
    uint32_t points = 0, flags = 0; // offsets in the record
};
struct SimpleStarBody {
    int32_t isPolygon = 0;
    uint32_t arms = 0;
    float inner = 0; // distance of a star's inner corners from the centre
};
struct BitmapBody {
    enum Fit : uint32_t { stretched, whole, trimmed, fitMask = 0xF };
    uint32_t flags = stretched;
};
struct TextBody {       // followed by its path, an mpplMegaPack in the text's own units
    uint32_t flags = 0; // TextPlace::Flags
};
// The body of a curve is an mpplMegaPack, that of a table a tagTABLEDATA. Groups and blends have no frame: the body of
// a blend follows the header directly, then the colours between those of its two ends.
struct tagVNXBLENDDATA {
    uint32_t size = sizeof(tagVNXBLENDDATA); // including the colours
    uint32_t base = 0;                       // always 0
    uint32_t colors = 0, firstColor = 0;     // number and offset of the tagFILLSTOP entries
    int32_t steps = 5;
    float angle = 0; // rotation of the last step in radians
};
static_assert(sizeof(tagVNXBLENDDATA) == 24);

// Follows the header of recordApplyColor, which colours existing objects.
struct ApplyColorBody {
    enum Target : uint32_t { pen = 1, fill = 2, targetMask = 0xFF, noColor = 0x100 };
    uint32_t flags = fill;
    tagCOLORDATALITE color;
};

// ---- building -------------------------------------------------------------------------------------------------------

inline ObjectFrame frameAround(const RECT& box) {
    return {{{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}}};
}

// The styles of a shape, in the order in which its records list them; -1: none.
struct ShapeStyles {
    int32_t fill = -1, pen = -1, shadow = -1, transparency = -1;
    std::array<StyleReference, 4> references() const {
        return {{{fill, fillRole}, {transparency, transparencyRole}, {pen, penRole}, {shadow, shadowRole}}};
    }
};
using StyleReferences = std::span<const StyleReference>; // if empty, loading the record keeps the object's styles

#pragma GCC visibility push(default)

// Writes into memory for the whole record. The caller adds the body and the styles.
RecordWriter beginObjectRecord(void* record, uint32_t code, uint32_t size, const ObjectFrame& frame);

// The body has room for bodySize bytes.
RecordBlock makeObjectRecord(uint32_t code, const ObjectFrame& frame, uint32_t bodySize, StyleReferences styles);
// Returns nothing for an outline without points.
std::optional<RecordBlock> makeCurveRecord(const tagMEGAPPLINE& outline, StyleReferences styles);

#pragma GCC visibility pop

inline void* bodyOf(tagVNXTRANSPORTHEADER& record) {
    return reinterpret_cast<char*>(&record) + sizeof(ObjectRecordHead);
}
template <typename Body>
RecordBlock makeShapeRecord(uint32_t code, const ObjectFrame& frame, const Body& body, StyleReferences styles) {
    RecordBlock record = makeObjectRecord(code, frame, sizeof body, styles);
    std::memcpy(bodyOf(*record.header()), &body, sizeof body);
    return record;
}

// ---- reading --------------------------------------------------------------------------------------------------------

inline bool readFrame(const tagVNXTRANSPORTHEADER& record, ObjectFrame& frame) {
    if (!readRecord(record, offsetof(ObjectRecordHead, frame), frame)) return false;
    for (POINT& corner : frame)
        corner = withinReach(corner);
    return true;
}
// Returns the outline in a curve's record, or null if it is damaged.
inline mpplMegaPack* outlineIn(tagVNXTRANSPORTHEADER& record) {
    constexpr uint32_t start = sizeof(ObjectRecordHead);
    if (record.size < start + sizeof(mpplMegaPack)) return nullptr;
    return mpplMegaPackValidate(static_cast<mpplMegaPack*>(bodyOf(record)), record.size - start);
}
