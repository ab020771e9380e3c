/*
 * Converts stars between their records and an editable rim with a number of arms, and derives
 * outline and sharpness from that rim. Reading and writing share one layout: StarBody, then all
 * positions, then all flags.
 */
#include "drawing_tools/shapes/star_shape.h"

#include "drawing/geometry/star.h"

// Fills `found` first, so a record of another type or one that ends too early leaves this star
// unchanged.
bool StarShape::read(const tagVNXTRANSPORTHEADER& record) {
    StarBody body;
    StarShape found;
    if ((record.type & recordCodeMask) != recordStar || !readRecord(record, sizeof(ObjectRecordHead), body))
        return false;
    found.arms = body.arms;
    for (uint32_t i = 0; i < body.nodes; ++i) {
        tagFPOINT node;
        int32_t flag = 0;
        // The offsets are computed in 64 bits, as a large node count from the record could wrap
        // around in 32.
        if (!readRecord(record, body.points + uint64_t(i) * sizeof node, node) ||
            !readRecord(record, body.flags + uint64_t(i) * sizeof flag, flag))
            return false;
        found.rim.add(node, flag);
    }
    *this = std::move(found);
    return true;
}

RecordBlock StarShape::record(const ObjectFrame& frame, StyleReferences styles) const {
    constexpr uint32_t start = sizeof(ObjectRecordHead) + sizeof(StarBody);
    const auto nodes = uint32_t(rim.points.size()), flags = start + nodes * uint32_t(sizeof(tagFPOINT));
    RecordBlock block = makeObjectRecord(recordStar, frame, flags - sizeof(ObjectRecordHead) + nodes * 4, styles);
    char* const bytes = static_cast<char*>(block.data());
    const StarBody body = {arms, nodes, start, flags};
    std::memcpy(bytes + sizeof(ObjectRecordHead), &body, sizeof body);
    std::memcpy(bytes + start, rim.points.data(), flags - start);
    std::memcpy(bytes + flags, rim.flags.data(), nodes * 4);
    return block;
}

OutlineHolder StarShape::outline(const ObjectFrame& frame) const {
    const tagFMEGAPLINE line = rim.line();
    return OutlineHolder(CreateMegaPPLineAsStar(&frame[0], &frame[1], &frame[2], &frame[3], &line, arms));
}

float StarShape::sharpness() const {
    const tagFMEGAPLINE line = rim.line();
    return GetStarSharpness(&line);
}
// Nothing is copied back, so the change must reach `rim` through the nodes that `line` points to.
void StarShape::setSharpness(float wanted) {
    tagFMEGAPLINE line = rim.line();
    SetStarSharpness(&line, wanted);
}
