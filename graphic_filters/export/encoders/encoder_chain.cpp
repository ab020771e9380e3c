/*
 * Passes the data through the links in order, the output of one being the input of the next.
 */
#include "graphic_filters/export/encoders/encoder_chain.h"

void EncoderChain::add(std::span<const uint8_t> data, PackedBytes& out) {
    PackedBytes given(data.begin(), data.end());
    for (const auto& link : links) {
        PackedBytes packed;
        link->add(given, packed);
        given = std::move(packed);
    }
    out.insert(out.end(), given.begin(), given.end());
}

// Each link gets the last bytes of the one before it ahead of its own end(), or they would be
// missing.
void EncoderChain::end(PackedBytes& out) {
    PackedBytes given;
    for (const auto& link : links) {
        PackedBytes packed;
        link->add(given, packed);
        link->end(packed);
        given = std::move(packed);
    }
    out.insert(out.end(), given.begin(), given.end());
}
