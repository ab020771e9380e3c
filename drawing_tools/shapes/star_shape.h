// What stars have besides their frame: one period of the rim, and how many there are.
#pragma once

#include "drawing/document/object_records.h"
#include "drawing/geometry/path.h"

struct StarShape {
    FPath rim; // as in drawing/geometry/star.h
    uint32_t arms = 5;

    bool read(const tagVNXTRANSPORTHEADER& record); // false: it is no star's
    RecordBlock record(const ObjectFrame& frame, StyleReferences styles) const;
    OutlineHolder outline(const ObjectFrame& frame) const;
    float sharpness() const;
    void setSharpness(float wanted);
};
