// Several encoders, each of which encodes the output of the previous one.
#pragma once

#include <memory>

#include "graphic_filters/export/encoders/encoder.h"

class EncoderChain : public Encoder {
public:
    void append(std::unique_ptr<Encoder> encoder) { links.push_back(std::move(encoder)); }
    void add(std::span<const uint8_t> data, PackedBytes& out) override;
    void end(PackedBytes& out) override;

private:
    std::vector<std::unique_ptr<Encoder>> links;
};
