// What went wrong in a driver: the first error, and the last ones, each with the operation that it came from.
#pragma once

#include <vector>

#include "graphic_filters/driver_support/operation.h"

class ErrorJournal {
public:
    struct Entry {
        Element element = Element::NoOperation;
        int code = 0;
        bool operator==(const Entry&) const = default;
    };
    static constexpr size_t capacity = 10;

    void begin(Element element); // from now on errors belong to it
    int add(int code);           // gives the code
    void clear();

    int result() const { return current; }        // of the operation
    const Entry& first() const { return oldest; } // of the run; code 0: none
    size_t count() const { return entries.size(); }
    int overflow() const { return lost; }
    Entry take(); // the newest one

private:
    Element element = Element::NoOperation;
    int current = 0, lost = 0;
    Entry oldest;
    std::vector<Entry> entries;
};
