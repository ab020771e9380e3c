// Compresses black and white pictures like fax machines (ITU-T T.4 and T.6). Ones are white.
#pragma once

#include <cstddef>

#include "graphic_filters/export/encoders/bit_writer.h"

class FaxEncoder : public Encoder {
public:
    enum Form {
        Huffman,      // each row for itself, padded to whole bytes
        Group3,       // like Huffman, with an end code behind each row
        Group3Joined, // without end codes and padding between rows
        Group4        // each row as its differences from the row above
    };
    FaxEncoder(int width, Form form);
    // Takes rows of whole bytes, in pieces of any size.
    void add(std::span<const uint8_t> data, PackedBytes& out) override;
    void end(PackedBytes& out) override;

private:
    // The positions where a row turns black, white, black and so on, then three times its width.
    using Changes = std::vector<int>;
    void findChanges(const uint8_t* row);
    void putRow(PackedBytes& out);
    void putDifferences(PackedBytes& out);
    void putRun(int length, bool isBlack, PackedBytes& out);

    const int width;
    const Form form;
    const size_t rowBytes;
    std::vector<uint8_t> started; // the beginning of a row whose rest hasn't come yet
    Changes row, above;
    bool isEmpty = true;
    BitWriter bits;
};
