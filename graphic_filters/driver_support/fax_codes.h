// The codes for runs of white and black pixels in faxes (ITU-T T.4).
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

struct FaxCode {
    uint16_t bits = 0; // in the lowest places
    int length = 0;
};

// Runs of 0 to 63 pixels end a run; longer ones, up to 2560 in steps of 64, are followed by another code.
class FaxCodes {
public:
    static const FaxCodes& of(bool black);

    const FaxCode& codeOf(int run) const { return codes[size_t(run < 64 ? run : 63 + run / 64)]; }

    static constexpr int longestCode = 13;
    struct Found {
        int16_t run = -1; // none begins the bits
        int16_t length = 0;
    };
    const Found& find(uint32_t nextBits) const { return lookup[nextBits]; } // the next 13 bits

private:
    explicit FaxCodes(const char* own);
    std::array<FaxCode, 104> codes;
    std::array<Found, 1 << longestCode> lookup;
};
