// For tests and the fuzz target: a document that contains only styles, and records of objects.
#pragma once

#include <cstring>
#include <functional>
#include <vector>

#include "common/test_drawings.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/record_block.h"
#include "drawing/document/style.h"
#include "drawing/document/text_and_table_data.h"
#include "drawing/services/class_table.h"
#include "platform/objects/component.h"

// Overrides a single method of SilentDocument, which is enough for objects that ask their document
// for styles.
class StylesOnly : public Component<SilentDocument> {
public:
    // The temporary holder takes a reference of its own and release() hands it to the caller, so
    // the table stays alive in this document as well.
    HRESULT GetStyleTable(IVnxStyleList** out) override {
        *out = Holder<IVnxStyleList>(styles).release();
        return S_OK;
    }
    const Holder<IVnxStyleList> styles = createObject<IVnxStyleList>(CLSID_VnxStyleTable);
};

inline Holder<IVnxDrawObject> newObject(const CLSID& id, StylesOnly& document) {
    auto object = createObject<IVnxDrawObject>(id);
    object->Init(&document);
    return object;
}

using Bytes = std::vector<char>;

// Asks for the size first and then reads into a buffer of exactly that size, so both calls need
// the same kind and flags. An empty result stands for a failure of either call; S_FALSE counts as
// one too.
inline Bytes recordOf(IVnxDrawObject& object, uint32_t kind = 0, uint32_t flags = 0) {
    uint32_t size = 0;
    if (object.GetDataSize(kind, &size, flags) != S_OK) return {};
    Bytes record(size);
    return object.ReadData(kind, size, record.data(), flags) == S_OK ? record : Bytes();
}
// This is a view into the record and not a copy. It is valid until the vector is resized or
// destroyed, and must not be read if the record is empty.
inline const tagVNXTRANSPORTHEADER* headerOf(const Bytes& record) {
    return reinterpret_cast<const tagVNXTRANSPORTHEADER*>(record.data());
}

// A record like those of other programs: frame, body, and the styles for fill, transparency, outline and shadow.
template <typename Body>
Bytes shapeRecord(uint32_t kind, const POINT (&frame)[4], const Body& body, const int32_t (&styles)[4]) {
    // The frame is written at 36 and takes four points of 8 bytes, so the body follows at 36 + 32
    // = 68.
    constexpr uint32_t bodyStart = 68;
    const StyleReference references[] = {
        {styles[0], fillRole}, {styles[1], transparencyRole}, {styles[2], penRole}, {styles[3], shadowRole}};
    Bytes record(bodyStart + sizeof body + sizeof references);
    RecordWriter writer(record.data(), kind, uint32_t(record.size()));
    // Width and height come from the opposite corners 0 and 2, which fits a frame that isn't
    // rotated.
    writer.put(28, uint32_t(frame[2].x - frame[0].x));
    writer.put(32, uint32_t(frame[2].y - frame[0].y));
    writer.put(36, frame);
    writer.put(bodyStart, body);
    putReferences(writer, bodyStart + sizeof body, references);
    return record;
}

struct TestRectangle {
    int32_t corner = 1;
    float roundness = 0;
};
struct TestEllipse {
    float start = 0, end = 0;
    int32_t open = 0;
};
// Both offsets count from the start of the record: the body begins at 68 and its four numbers take
// 16 bytes, so the points are at 84 and the flags 24 bytes later.
struct TestStar { // three nodes for each arm
    uint32_t arms = 5, nodes = 3, points = 84, flags = 84 + 24;
    float point[6] = {0, 1, 0.5f, 0.4f, 1, 1};
    int32_t flag[3] = {1, 1, 100};
};
template <int count>
struct TestCurve { // a single polyline
    // Here the offsets count from the start of the body. With three points, the points are at 32,
    // the flags at 32 + 24 = 56, and the size is 68.
    uint32_t size = sizeof(TestCurve), base = 0, lines = 16, lineCount = 1;
    uint32_t points = 32, flags = 32 + 8 * count;
    int32_t pointCount = count, closed = 0;
    POINT point[count];
    int32_t flag[count];
};

constexpr POINT tableFrame[4] = {{0, 0}, {90000, 0}, {90000, 40000}, {0, 40000}};

// Two rows and three columns, the last of which is twice as wide.
inline Bytes tableRecord(const std::function<void(tagTABLEDATA&)>& fill = [](tagTABLEDATA&) {}) {
    const uint32_t size = tableSizeOfTableData(2, 3);
    Bytes record(68 + size + 4 * referenceSize);
    RecordWriter writer(record.data(), recordTable | recordInnerStyles, uint32_t(record.size()));
    writer.put(28, 90000);
    writer.put(32, 40000);
    writer.put(36, tableFrame);
    // Must run before the lines are looked up, as their offset is read from the table itself.
    tableAlloc_Init(record.data() + 68, 2, 3);
    auto& table = *reinterpret_cast<tagTABLEDATA*>(record.data() + 68);
    auto* lines = itemsAt<tagTABLEDATA::Line>(&table, table.firstLine);
    lines[2].size = lines[3].size = 0.75f;
    lines[4].size = 1.5f;
    // Runs after the sizes are set, so a test can replace them.
    fill(table);
    putReferences(writer, 68 + size,
                  std::vector<StyleReference>{{-1, fillRole}, {-1, transparencyRole}, {-1, penRole}, {-1, shadowRole}});
    return record;
}
