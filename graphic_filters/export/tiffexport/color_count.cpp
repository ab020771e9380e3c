/*
 * Collects the colours of a picture and reduces them to a palette by repeatedly dividing boxes of
 * similar colours. add() counts each pixel in a coarse histogram and also lists exact colours
 * while they are few. choose(), called after all pixels were added, returns that list if it is
 * short enough; otherwise it splits boxes of histogram entries and takes their weighted means.
 */
#include "graphic_filters/export/tiffexport/color_count.h"

#include <algorithm>
#include <array>

namespace {
struct Entry {
    std::array<int, 3> parts; // red, green and blue with five bits each
    uint32_t count;
};

// Similar colours, which become one colour of the palette.
struct ColorBox {
    // A view of the vector in choose(), which must outlive the boxes. split() reorders it in
    // place; boxes don't overlap, so others aren't disturbed.
    std::span<Entry> entries;
    uint64_t total = 0;
    size_t widest = 0;

    explicit ColorBox(std::span<Entry> all)
        : entries(all) {
        std::array<int, 3> least{31, 31, 31}, most{};
        for (const Entry& entry : all) {
            total += entry.count;
            for (size_t part = 0; part < 3; ++part) {
                least[part] = std::min(least[part], entry.parts[part]);
                most[part] = std::max(most[part], entry.parts[part]);
            }
        }
        for (size_t part = 1; part < 3; ++part)
            if (most[part] - least[part] > most[widest] - least[widest]) widest = part;
    }

    std::pair<ColorBox, ColorBox> split() const {
        std::ranges::sort(entries, {}, [&](const Entry& entry) { return entry.parts[widest]; });
        uint64_t before = 0;
        size_t first = 0; // the number of entries in the first half
        // Counts of 80, 10 and 10 are split after the first entry. The limits leave an entry on
        // either side, provided that the box has at least two.
        while (first < entries.size() - 1 && before + entries[first].count / 2 < total / 2)
            before += entries[first++].count;
        first = std::max<size_t>(first, 1);
        return {ColorBox(entries.first(first)), ColorBox(entries.subspan(first))};
    }

    COLORREF mean() const {
        COLORREF color = 0;
        for (size_t part = 0; part < 3; ++part) {
            uint64_t sum = 0;
            for (const Entry& entry : entries)
                sum += uint64_t(entry.parts[part]) * entry.count;
            const auto value = COLORREF(sum / total);
            // Fills the lower three bits, so that 31 becomes 255; 0 remains black.
            color |= (value ? value << 3 | 7 : 0) << 8 * part;
        }
        return color;
    }
};
} // namespace

void ColorCount::add(const uint8_t* pixels, int count) {
    for (int i = 0; i < count; ++i, pixels += 3) {
        const COLORREF color = RGB(pixels[0], pixels[1], pixels[2]);
        ++counts[coarse(color)];
        // `last` starts as black, so without the test for an empty list a black first pixel
        // wouldn't be listed.
        if (exact.size() > mostExact || (color == last && !exact.empty())) continue;
        last = color;
        const auto place = std::ranges::lower_bound(exact, color);
        if (place == exact.end() || *place != color) exact.insert(place, color);
    }
}

std::vector<COLORREF> ColorCount::choose(size_t wanted) const {
    if (hasAtMost(wanted)) return exact;
    std::vector<Entry> entries;
    for (size_t i = 0; i < counts.size(); ++i)
        if (counts[i]) entries.push_back({{int(i >> 10), int(i >> 5 & 0x1F), int(i & 0x1F)}, counts[i]});
    // Splits the box with the most pixels until there are enough.
    std::vector<ColorBox> boxes{ColorBox(entries)};
    while (boxes.size() < wanted) {
        const auto weight = [](const ColorBox& box) { return box.entries.size() > 1 ? box.total : 0; };
        const auto fullest = std::ranges::max_element(boxes, {}, weight);
        // Boxes with a single entry weigh 0. If no others are left, the palette stays smaller than
        // wanted.
        if (weight(*fullest) == 0) break;
        const auto [first, second] = fullest->split();
        *fullest = first;
        // Must follow the assignment, as growing the vector can invalidate `fullest`.
        boxes.push_back(second);
    }
    std::vector<COLORREF> colors;
    for (const ColorBox& box : boxes)
        colors.push_back(box.mean());
    return colors;
}
