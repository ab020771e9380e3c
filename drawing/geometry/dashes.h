// Dash patterns of pens, stored as bits (1 is drawn), and their conversion from and to lengths.
#pragma once

#include "drawing/geometry/styles.h"

constexpr int dashUnit = 254;      // length of one bit in document units
constexpr int maximumDashes = 57;  // including the gaps
constexpr int longestPattern = 50; // in bits

#pragma GCC visibility push(default)

// Returns the number of dashes and gaps. `runs` receives their lengths in bits, beginning with a dash, and may be null.
int CreatePatternArray(const tagVNXPENSTYLEDATA* pen, int* runs);

// Sets the pattern from the lengths of dashes and gaps, in turns. Unit 0 stands for dashUnit. A pattern that is too
// long is cut off; if less than a dash and a gap would remain, the line becomes solid.
tagVNXPENSTYLEDATA* PatternFromDashes(tagVNXPENSTYLEDATA* pen, const int* lengths, int count, int unit);

#pragma GCC visibility pop

inline bool isSolid(const tagVNXPENSTYLEDATA& pen) {
    return pen.dash[0] == tagVNXPENSTYLEDATA::solid && pen.dash[1] == tagVNXPENSTYLEDATA::solid;
}
