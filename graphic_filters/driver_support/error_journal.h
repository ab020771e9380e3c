// The errors of a driver, each with the operation that caused it. When the list is full, a new error replaces its last
// entry.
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

    void begin(Element element); // the errors that follow belong to this operation
    int add(int code);           // returns the code
    void clear();

    int result() const { return current; }        // the last error of the current operation, or 0
    const Entry& first() const { return oldest; } // since the start or clear(); code 0: no error
    size_t count() const { return entries.size(); }
    int overflow() const { return lost; }
    Entry take(); // removes and returns the latest entry

private:
    Element element = Element::NoOperation;
    int current = 0, lost = 0;
    Entry oldest;
    std::vector<Entry> entries;
};
