/*
 * Cuts the data into rows and encodes each from the list of places where its colour changes. add()
 * keeps an incomplete row in `started` until the rest comes, findChanges() fills `row`, and then
 * putRow() writes the lengths of the runs or, for Group4, putDifferences() compares them with
 * `above`. The row above the first one counts as white. Bits left over stay in `bits` between rows
 * unless the form fills them up.
 */
#include "graphic_filters/export/encoders/fax_encoder.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <string_view>

#include "graphic_filters/driver_support/fax_codes.h"

namespace {
constexpr FaxCode pass{0b0001, 4}, horizontal{0b001, 3};
constexpr int farthest = 3;
// The codes for a colour change near that of the row above, from 3 pixels further left to 3 further right.
constexpr FaxCode vertical[] = {{0b0000010, 7}, {0b000010, 6}, {0b010, 3},    {0b1, 1},
                                {0b011, 3},     {0b000011, 6}, {0b0000011, 7}};

void add(std::initializer_list<uint8_t> bytes, int times, PackedBytes& out) {
    for (int i = 0; i < times; ++i)
        out.insert(out.end(), bytes);
}
} // namespace

FaxEncoder::FaxEncoder(int width, Form form)
    : width(width)
    , form(form)
    , rowBytes((size_t(width) + 7) / 8)
    , above(3, width) {}

void FaxEncoder::findChanges(const uint8_t* bytes) {
    row.clear();
    uint8_t before = 1; // rows begin after a white pixel
    for (int x = 0; x < width; x += 8, ++bytes) {
        // Compares each pixel with its left neighbour. After a white pixel, 0xFE gives 0xFE ^ 0xFF
        // = 0x01, a change at pixel 7.
        auto changes = uint8_t(*bytes ^ (*bytes >> 1 | before << 7));
        before = *bytes & 1;
        // The mask removes the highest set bit. Changes in the unused bits behind the width are
        // left out.
        for (; changes; changes &= uint8_t(0x7F >> std::countl_zero(changes)))
            if (const int place = x + std::countl_zero(changes); place < width) row.push_back(place);
    }
    // These entries let putDifferences() read one place beyond the last change.
    row.insert(row.end(), 3, width);
}

void FaxEncoder::putRun(int length, bool isBlack, PackedBytes& out) {
    const FaxCodes& codes = FaxCodes::of(isBlack);
    constexpr int longest = 2560, shortest = 64;
    const auto put = [&](int run) { bits.put(codes.codeOf(run).bits, codes.codeOf(run).length, out); };
    for (; length > longest; length -= longest)
        put(longest);
    // The length is at most 2560 here. A code for the rest always follows, even for 0: 128 pixels
    // take the codes for 128 and 0.
    if (length >= shortest) put(length);
    put(length % shortest);
}

void FaxEncoder::putRow(PackedBytes& out) {
    int from = 0;
    for (size_t i = 0; from < width; from = row[i++])
        putRun(row[i] - from, i % 2 == 1, out);
}

void FaxEncoder::putDifferences(PackedBytes& out) {
    const auto put = [&](const FaxCode& code) { bits.put(code.bits, code.length, out); };
    size_t next = 0, other = 0; // the next change in `row`, and the first one of the same kind in `above`
    for (int at = -1; at < width;) {
        // A change further left than the one above can leave earlier changes of `above` to the
        // right of `at` again, so the search has to step back first.
        while (other > 0 && above[other - 1] > at)
            --other;
        // Even places are changes to black and odd ones to white, so both indexes must be even or
        // both odd, except at the end of the row.
        while (above[other] <= at || (other % 2 != next % 2 && above[other] < width))
            ++other;
        const int distance = row[next] - above[other];
        if (above[other + 1] < row[next]) {
            put(pass);
            at = above[other + 1];
        } else if (std::abs(distance) <= farthest) {
            put(vertical[distance + farthest]);
            at = row[next++];
        } else {
            put(horizontal);
            // `at` is -1 at first so that a change at pixel 0 counts, but the run itself begins at
            // 0.
            putRun(row[next] - std::max(at, 0), next % 2 == 1, out);
            putRun(row[next + 1] - row[next], next % 2 == 0, out);
            at = row[next + 1];
            next += 2;
        }
    }
    std::swap(row, above);
}

void FaxEncoder::add(std::span<const uint8_t> data, PackedBytes& out) {
    if (isEmpty && form == Group3) ::add({0x00, 0x01}, 1, out);
    isEmpty = false;
    while (!data.empty()) {
        const uint8_t* whole = data.data();
        const size_t count = std::min(rowBytes - started.size(), data.size());
        // A whole row is read straight from the data; only parts of rows are copied.
        if (count < rowBytes) {
            started.insert(started.end(), data.begin(), data.begin() + long(count));
            whole = started.data();
        }
        data = data.subspan(count);
        if (count < rowBytes && started.size() < rowBytes) return;
        findChanges(whole);
        started.clear();
        form == Group4 ? putDifferences(out) : putRow(out);
        if (form == Huffman || form == Group3) bits.fillByte(out);
        if (form == Group3) ::add({0x00, 0x01}, 1, out);
    }
}

void FaxEncoder::end(PackedBytes& out) {
    // This must come first, since the bytes below go to `out` directly and not through `bits`.
    bits.fillByte(out);
    if (form == Huffman) ::add({0, 0}, 1, out); // some readers fail if fewer bits follow than the longest code has
    if (form == Group3) ::add({0x00, 0x01}, 5, out);
    if (form == Group3Joined) ::add({0x00, 0x10, 0x01}, 3, out);
}
