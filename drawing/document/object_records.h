// What the records of drawing objects hold, and how they are built: by the objects themselves, by tools and by
// converters. A record is its head, the body of its kind, and the styles that it names.
#pragma once

#include <array>
#include <optional>
#include <span>

#include "common/drawing/colors.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/record_block.h"
#include "drawing/geometry/packed_outline.h"
#include "drawing/geometry/reach.h"

using ObjectFrame = std::array<POINT, 4>; // the corners around an object, in order; perhaps turned or distorted

struct ObjectRecordHead {
    tagVNXTRANSPORTHEADER header;
    int32_t width = 0, height = 0; // of the box around the frame; of a text, the frame's own
    ObjectFrame frame;
};
static_assert(sizeof(ObjectRecordHead) == 68);

// ---- bodies, which follow the head ----------------------------------------------------------------------------------

struct RectangleBody {
    uint32_t corner = 1; // CornerKind
    float roundness = 0; // of half the shortest side
};
struct EllipseBody {
    float start = 0, end = 0; // radians; equal ones make it whole
    int32_t open = 0;         // an arc, else a pie
};
struct StarBody { // then one period of the rim: its nodes, and their flags
    uint32_t arms = 0, nodes = 0;
    uint32_t points = 0, flags = 0; // where they stand in the record
};
struct SimpleStarBody {
    int32_t isPolygon = 0;
    uint32_t arms = 0;
    float inner = 0; // how far from the centre the inner corners of a star lie
};
struct BitmapBody {
    enum Fit : uint32_t { stretched, whole, trimmed, fitMask = 0xF };
    uint32_t flags = stretched;
};
struct TextBody {       // then its path, an mpplMegaPack in the text's own units
    uint32_t flags = 0; // TextPlace::Flags
};
// A curve's body is an mpplMegaPack, a table's a tagTABLEDATA. Groups and blends have no frame: what a blend's record
// holds stands behind the header, and colours between those of its two ends follow.
struct tagVNXBLENDDATA {
    uint32_t size = sizeof(tagVNXBLENDDATA); // with the colours
    uint32_t base = 0;                       // always 0
    uint32_t colors = 0, firstColor = 0;     // how many tagFILLSTOP, and where
    int32_t steps = 5;
    float angle = 0; // radians that the last step is turned by
};
static_assert(sizeof(tagVNXBLENDDATA) == 24);

// Not of an object: a colour for one that is there, behind the header.
struct ApplyColorBody {
    enum Target : uint32_t { pen = 1, fill = 2, targetMask = 0xFF, noColor = 0x100 };
    uint32_t flags = fill;
    tagCOLORDATALITE color;
};

// ---- building -------------------------------------------------------------------------------------------------------

inline ObjectFrame frameAround(const RECT& box) {
    return {{{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}}};
}

// The styles of a shape, in the order in which its records name them; -1: none.
struct ShapeStyles {
    int32_t fill = -1, pen = -1, shadow = -1, transparency = -1;
    std::array<StyleReference, 4> references() const {
        return {{{fill, fillRole}, {transparency, transparencyRole}, {pen, penRole}, {shadow, shadowRole}}};
    }
};
using StyleReferences = std::span<const StyleReference>; // none: whoever loads the record keeps its styles

#pragma GCC visibility push(default)

// Into memory that holds a whole record; body and styles are the caller's.
RecordWriter beginObjectRecord(void* record, uint32_t code, uint32_t size, const ObjectFrame& frame);

// With room for a body of that many bytes.
RecordBlock makeObjectRecord(uint32_t code, const ObjectFrame& frame, uint32_t bodySize, StyleReferences styles);
// Empty for an outline without points.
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
// The outline in a curve's record; null when it is damaged.
inline mpplMegaPack* outlineIn(tagVNXTRANSPORTHEADER& record) {
    constexpr uint32_t start = sizeof(ObjectRecordHead);
    if (record.size < start + sizeof(mpplMegaPack)) return nullptr;
    return mpplMegaPackValidate(static_cast<mpplMegaPack*>(bodyOf(record)), record.size - start);
}
