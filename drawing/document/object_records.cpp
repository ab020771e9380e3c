/*
 * Lays out object records as a head, a body and style references, and for curves also fills the
 * body with the packed outline.
 */
#include "drawing/document/object_records.h"

#include "drawing/geometry/bounds.h"

RecordWriter beginObjectRecord(void* record, uint32_t code, uint32_t size, const ObjectFrame& frame) {
    RecordWriter writer(record, code, size);
    POINT corners[2];
    GetPointsBounds(frame.data(), int(frame.size()), corners);
    // Subtracted in 64 bits: from -1500000000 to 1500000000 the width is 3000000000, too much for
    // int32_t but not for uint32_t.
    writer.put(offsetof(ObjectRecordHead, width), uint32_t(int64_t(corners[1].x) - corners[0].x));
    writer.put(offsetof(ObjectRecordHead, height), uint32_t(int64_t(corners[1].y) - corners[0].y));
    writer.put(offsetof(ObjectRecordHead, frame), frame);
    return writer;
}

RecordBlock makeObjectRecord(uint32_t code, const ObjectFrame& frame, uint32_t bodySize, StyleReferences styles) {
    // The references start right after the body: with a body of 8 bytes, at 68 + 8 = 76.
    const uint32_t end = uint32_t(sizeof(ObjectRecordHead)) + bodySize;
    const uint32_t size = end + uint32_t(styles.size()) * referenceSize;
    RecordBlock record(size);
    RecordWriter writer = beginObjectRecord(record.data(), code, size, frame);
    putReferences(writer, end, styles);
    return record;
}

std::optional<RecordBlock> makeCurveRecord(const tagMEGAPPLINE& outline, StyleReferences styles) {
    const int packed = mpplMegaPackCalcSizeFromMPPL(&outline);
    if (packed <= 0) return {};
    RECT box;
    GetMPPLineBoundRect(&outline, &box, 0);
    RecordBlock record = makeObjectRecord(recordCurve, frameAround(box), uint32_t(packed), styles);
    // The body has exactly the size calculated above, so this must pack the same outline.
    mpplMegaPackInitFromMPPL(static_cast<mpplMegaPack*>(bodyOf(*record.header())), &outline, 1);
    return record;
}
