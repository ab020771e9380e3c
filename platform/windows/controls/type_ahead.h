// Collects typed letters to find an item by the beginning of its name.
#pragma once

#include <cstdint>
#include <string>

class TypeAhead {
public:
    struct Search {
        std::string start;
        bool behindCurrent; // whether to search behind the current item; otherwise that may match, too
    };
    Search add(char32_t character);
    bool isTyping() const; // whether the next character continues the text

private:
    std::string typed;
    uint32_t typedAt = 0;
};
