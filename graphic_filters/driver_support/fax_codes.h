// The codes for runs of white and black pixels in faxes (ITU-T T.4).
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

struct FaxCode {
    uint16_t bits = 0; // right-aligned
    int length = 0;
};

// A run of pixels is coded by at most one code for 0 to 63 pixels, which ends it, behind codes for multiples of 64 up
// to 2560.
class FaxCodes {
public:
    static const FaxCodes& of(bool black);

    const FaxCode& codeOf(int run) const { return codes[size_t(run < 64 ? run : 63 + run / 64)]; }

    static constexpr int longestCode = 13;
    struct Found {
        int16_t run = -1; // -1: the bits don't begin with a valid code
        int16_t length = 0;
    };
    const Found& find(uint32_t nextBits) const { return lookup[nextBits]; } // the next 13 bits

private:
    explicit FaxCodes(const char* own);
    std::array<FaxCode, 104> codes;
    std::array<Found, 1 << longestCode> lookup;
};
