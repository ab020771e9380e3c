// Writes four bytes as five printable characters (ASCII85).
#pragma once

#include "graphic_filters/export/encoders/encoder.h"

class Ascii85Encoder : public Encoder {
public:
    void add(std::span<const uint8_t> data, PackedBytes& out) override;
    void end(PackedBytes& out) override;

private:
    void put(char letter, PackedBytes& out);

    uint32_t group = 0;
    int held = 0, onLine = 0;
};
