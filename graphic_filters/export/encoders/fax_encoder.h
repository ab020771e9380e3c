// Black and white pictures as fax machines send them (ITU-T T.4 and T.6). Ones are white.
#pragma once

#include <cstddef>

#include "graphic_filters/export/encoders/bit_writer.h"

class FaxEncoder : public Encoder {
public:
    enum Form {
        Huffman,      // each row by itself, in whole bytes
        Group3,       // the same with an end code behind each row
        Group3Joined, // without end codes, one row directly behind the other
        Group4        // rows as what differs from the one above
    };
    FaxEncoder(int width, Form form);
    // Rows of whole bytes.
    void add(std::span<const uint8_t> data, PackedBytes& out) override;
    void end(PackedBytes& out) override;

private:
    using Changes = std::vector<int>; // where a row turns black, white, black and so on; its width follows, three times
    void findChanges(const uint8_t* row);
    void putRow(PackedBytes& out);
    void putDifferences(PackedBytes& out);
    void putRun(int length, bool isBlack, PackedBytes& out);

    const int width;
    const Form form;
    const size_t rowBytes;
    std::vector<uint8_t> started; // of a row whose rest comes later
    Changes row, above;
    bool isEmpty = true;
    BitWriter bits;
};
