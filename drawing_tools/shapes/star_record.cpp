/*
 * Packs a star into one record block: head, StarBody, node positions, then node flags, with the
 * offsets in the body counted from the start of the record.
 */
#include "drawing_tools/shapes/star_record.h"

RecordBlock makeStarRecord(const ObjectFrame& frame, uint32_t arms, const FPath& rim, StyleReferences styles) {
    constexpr uint32_t start = sizeof(ObjectRecordHead) + sizeof(StarBody);
    const auto nodes = uint32_t(rim.points.size());
    const StarBody body = {arms, nodes, start, start + nodes * uint32_t(sizeof(tagFPOINT))};
    // The size passed here leaves out the head, hence the subtraction.
    RecordBlock record = makeObjectRecord(recordStar, frame, body.flags - sizeof(ObjectRecordHead) + nodes * 4, styles);
    char* const bytes = static_cast<char*>(record.data());
    std::memcpy(bodyOf(*record.header()), &body, sizeof body);
    std::memcpy(bytes + body.points, rim.points.data(), nodes * sizeof(tagFPOINT));
    std::memcpy(bytes + body.flags, rim.flags.data(), nodes * 4);
    return record;
}
