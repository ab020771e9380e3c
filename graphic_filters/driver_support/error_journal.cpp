/*
 * Records error codes under the operation last announced by begin and hands them out newest first.
 */
#include "graphic_filters/driver_support/error_journal.h"

void ErrorJournal::begin(Element operation) {
    element = operation;
    current = 0;
}

int ErrorJournal::add(int code) {
    const Entry entry{element, code};
    current = code;
    // take() can empty the list, so the code is tested too; otherwise a later error would replace
    // the first one.
    if (entries.empty() && !oldest.code) oldest = entry;
    if (!entries.empty() && entries.back() == entry) return code; // repeated errors are stored once
    if (entries.size() < capacity) {
        entries.push_back(entry);
    } else {
        entries.back() = entry;
        ++lost;
    }
    return code;
}

void ErrorJournal::clear() { *this = {}; }

ErrorJournal::Entry ErrorJournal::take() {
    if (entries.empty()) return {};
    const Entry newest = entries.back();
    entries.pop_back();
    return newest;
}
