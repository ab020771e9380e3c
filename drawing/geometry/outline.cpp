/*
 * Frees outlines from the inside out: the arrays of each polyline, then the list of polylines,
 * then the structure itself if it was passed by pointer.
 */
#include "drawing/geometry/outline.h"

namespace {
template <typename Line>
void freeLine(Line& line) {
    delete[] line.points;
    delete[] line.flags;
    // Clears the pointers, so freeing again does nothing.
    line = {};
}

template <typename Set>
void freeLines(Set& outline) {
    for (auto& line : outline)
        freeLine(line);
    delete[] outline.lines;
    outline = {};
}

template <typename Record>
void freeRecord(Record* record) {
    if (!record) return;
    Delete(*record);
    delete record;
}
} // namespace

void Delete(tagMEGAPPLINE& outline) { freeLines(outline); }
void Delete(tagFMEGAPPLINE& outline) { freeLines(outline); }
void Delete(tagMEGAPLINE& line) { freeLine(line); }

void Delete(tagMEGAPPLINE* outline) { freeRecord(outline); }
void Delete(tagFMEGAPPLINE* outline) { freeRecord(outline); }
void Delete(tagMEGAPLINE* line) { freeRecord(line); }
void Delete(tagFMEGAPLINE* line) {
    // Calls freeLine directly because this type has no Delete by reference.
    if (line) freeLine(*line);
    delete line;
}
void DestroyMegaPPLine(tagMEGAPPLINE* outline) { Delete(outline); }
