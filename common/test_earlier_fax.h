// Two white pages of 16 pixels in the form in which earlier versions wrote faxes, for tests of all TIFF readers.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

inline std::vector<uint8_t> earlierFax() {
    std::vector<uint8_t> fax{'I', 'I', 42, 0, 8, 0, 0, 0};
    constexpr int entries = 13, directorySize = 2 + entries * 12 + 4, secondAt = 8 + directorySize;
    constexpr int dataAt = secondAt + directorySize;
    const auto add = [&fax](int word) { fax.insert(fax.end(), {uint8_t(word), uint8_t(word >> 8)}); };
    for (const int next : {secondAt, 0}) {
        add(entries);
        for (const auto& [tag, value] : std::map<int, int>{{254, 0},
                                                           {256, 16},
                                                           {257, 1},
                                                           {258, 1},
                                                           {259, 4},
                                                           {262, 1}, // wrong: it should be 0
                                                           {273, dataAt},
                                                           {277, 1},
                                                           {278, 1},
                                                           {279, 1},
                                                           {282, 0},
                                                           {283, 0},
                                                           {296, 2}})
            for (const int word : {tag, 3, 1, 0, value, 0})
                add(word);
        add(next);
        add(0);
    }
    fax.push_back(0x80); // a row equal to the previous one, which is white
    return fax;
}
