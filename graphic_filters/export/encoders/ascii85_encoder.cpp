/*
 * Gathers bytes in a group until four are held and writes them as five digits of base 85, the
 * highest first; end() writes the rest and the closing mark.
 */
#include "graphic_filters/export/encoders/ascii85_encoder.h"

#include <array>

namespace {
std::array<char, 5> lettersOf(uint32_t group) {
    std::array<char, 5> letters;
    for (size_t i = letters.size(); i-- > 0; group /= 85)
        letters[i] = char('!' + group % 85);
    return letters;
}
} // namespace

void Ascii85Encoder::put(char letter, PackedBytes& out) {
    constexpr int lineLength = 65;
    out.push_back(uint8_t(letter));
    if (++onLine < lineLength) return;
    out.push_back('\r');
    onLine = 0;
}

void Ascii85Encoder::add(std::span<const uint8_t> data, PackedBytes& out) {
    for (const uint8_t byte : data) {
        group = group << 8 | byte;
        if (++held < 4) continue;
        held = 0;
        if (group == 0) {
            put('z', out);
            continue;
        }
        for (const char letter : lettersOf(group))
            put(letter, out);
    }
}

void Ascii85Encoder::end(PackedBytes& out) {
    // One to three bytes are filled up with zeros and give one letter more than there are bytes: a
    // lone 'M' gives 9`. The shift also drops what is left of earlier groups.
    if (held > 0) {
        const auto letters = lettersOf(group << 8 * (4 - held));
        out.insert(out.end(), letters.begin(), letters.begin() + held + 1);
    }
    out.insert(out.end(), {'~', '>'});
    held = onLine = 0;
}
