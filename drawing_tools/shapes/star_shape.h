// The data of a star besides its frame: one period of the rim, and the number of periods.
#pragma once

#include "drawing/document/object_records.h"
#include "drawing/geometry/path.h"

struct StarShape {
    FPath rim; // see drawing/geometry/star.h
    uint32_t arms = 5;

    bool read(const tagVNXTRANSPORTHEADER& record); // returns false if the record isn't a star's
    RecordBlock record(const ObjectFrame& frame, StyleReferences styles) const;
    OutlineHolder outline(const ObjectFrame& frame) const;
    float sharpness() const;
    void setSharpness(float wanted);
};
