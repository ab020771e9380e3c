// The dashes of a pen: bits that are drawn or left out, one after another, and the same as lengths.
#pragma once

#include "drawing/geometry/styles.h"

constexpr int dashUnit = 254;      // how long a bit is, in document units
constexpr int maximumDashes = 57;  // with the gaps
constexpr int longestPattern = 50; // bits

#pragma GCC visibility push(default)

// How many bits each dash and each gap takes in turn, from the first dash on; gives their number. Runs may be null.
int CreatePatternArray(const tagVNXPENSTYLEDATA* pen, int* runs);

// Sets the pattern from lengths, dashes and gaps in turn. Unit 0 is dashUnit. Patterns that are too long are cut, or
// solid when hardly anything of them would be left.
tagVNXPENSTYLEDATA* PatternFromDashes(tagVNXPENSTYLEDATA* pen, const int* lengths, int count, int unit);

#pragma GCC visibility pop

inline bool isSolid(const tagVNXPENSTYLEDATA& pen) {
    return pen.dash[0] == tagVNXPENSTYLEDATA::solid && pen.dash[1] == tagVNXPENSTYLEDATA::solid;
}
