/*
 * Passes objects and ready-made records on to the receiving file and moves positions by the origin
 * that the caller has set before.
 */
#include "v3_engine/conversion/conversion.h"

#include <numbers>

#include "common/drawing/files.h"
#include "platform/base/numbers.h"

bool V3Conversion::Send(CV3Object& object) {
    return object.membership == CV3Object::Membership::none && object.ConvertToTransport(*this);
}

bool V3Conversion::Put(tagVNXTRANSPORTHEADER& record) { return SUCCEEDED(file.PutRecord(&record, 0, target)); }

bool V3Conversion::PutMark(uint32_t code) {
    tagVNXTRANSPORTHEADER record;
    record.type = code;
    return Put(record);
}

POINT V3Conversion::Place(POINT point) const {
    // Subtracts in double, so far apart values can't overflow a LONG before cut() makes whole
    // numbers again.
    return {cut(double(point.x) - origin.x), cut(double(point.y) - origin.y)};
}
ObjectFrame V3Conversion::Place(const Frame& frame) const {
    return {Place(frame[0]), Place(frame[1]), Place(frame[2]), Place(frame[3])};
}
