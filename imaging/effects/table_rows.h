// Tables over bytes, 64 bytes at a time, for processors that keep a whole table in their registers.
#pragma once

#include "imaging/effects/point_filters.h"

class WideTables {
public:
    static bool supported();
    // With one channel only the first table counts.
    WideTables(const Tables& tables, int channels)
        : tables(tables)
        , single(channels == 1 || (tables[0] == tables[1] && tables[1] == tables[2])) {}
    // Of a row that starts with the first channel; source and target may be the same.
    void apply(const uint8_t* source, uint8_t* target, size_t count) const;

private:
    const Tables& tables;
    const bool single;
};
