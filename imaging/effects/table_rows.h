// Applies lookup tables to 64 bytes at a time, on processors that can hold a whole table in registers.
#pragma once

#include "imaging/effects/point_filters.h"

class WideTables {
public:
    static bool supported();
    // For one channel, only the first table is used.
    WideTables(const Tables& tables, int channels)
        : tables(tables)
        , single(channels == 1 || (tables[0] == tables[1] && tables[1] == tables[2])) {}
    // The row must start with the first channel. Source and target may be the same.
    void apply(const uint8_t* source, uint8_t* target, size_t count) const;

private:
    const Tables& tables;
    const bool single;
};
