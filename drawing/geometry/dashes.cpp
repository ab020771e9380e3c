/*
 * Translates dash patterns between bits in two words and lengths of runs. The first word holds
 * bits 0 to 30; the second holds the following ones in its low 26 bits and the pattern's length in
 * its top 6, so 57 bits fit. Both directions find a bit through bitAt().
 */
#include "drawing/geometry/dashes.h"

#include <algorithm>

namespace {
constexpr int firstWordBits = 31, lengthShift = 26;
constexpr uint32_t lengthMask = 0xFC000000;

struct Bit {
    int word;
    uint32_t mask;
};
Bit bitAt(int index) {
    const int word = index < firstWordBits ? 0 : 1;
    return {word, 1U << (index - word * firstWordBits)};
}
bool isDrawn(const tagVNXPENSTYLEDATA& pen, int index) { return pen.dash[bitAt(index).word] & bitAt(index).mask; }
} // namespace

int CreatePatternArray(const tagVNXPENSTYLEDATA* pen, int* runs) {
    const int length = std::min(int(pen->dash[1] >> lengthShift), maximumDashes);
    int count = 0, start = 0;
    bool drawn = true;
    // The step with i == length closes the final run. Bit 0 counts as drawn without being looked
    // at, and length 0 gives one dash of 1.
    for (int i = 1; i <= std::max(length, 1); ++i) {
        if (i < length && isDrawn(*pen, i) == drawn) continue;
        if (runs) runs[count] = i - start;
        ++count;
        start = i;
        drawn = !drawn;
    }
    return count;
}

tagVNXPENSTYLEDATA* PatternFromDashes(tagVNXPENSTYLEDATA* pen, const int* lengths, int count, int unit) {
    if (unit == 0) unit = dashUnit;
    int at = 0;
    // A length below the unit still takes one bit: with unit 254, lengths 508 and 100 give two
    // drawn bits and one blank.
    for (int i = 0; i < count; ++i)
        for (int bits = std::max(1, lengths[i] / unit); bits-- > 0; ++at) {
            if (at == longestPattern) {
                if (i < 2)
                    pen->dash[0] = pen->dash[1] = tagVNXPENSTYLEDATA::solid;
                else
                    pen->dash[1] = (pen->dash[1] & ~lengthMask) | uint32_t(at) << lengthShift;
                return pen;
            }
            const Bit bit = bitAt(at);
            pen->dash[bit.word] = i % 2 == 0 ? pen->dash[bit.word] | bit.mask : pen->dash[bit.word] & ~bit.mask;
        }
    pen->dash[1] = (pen->dash[1] & ~lengthMask) | uint32_t(at) << lengthShift;
    return pen;
}
