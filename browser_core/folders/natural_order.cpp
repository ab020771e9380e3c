#include <array>

#include "browser_core/folders/item_sort.h"
#include "platform/base/text.h"

namespace {
bool isDigit(char character) { return character >= '0' && character <= '9'; }

void appendNumber(std::string& key, uint32_t value) {
    for (int shift = 24; shift >= 0; shift -= 8)
        key += char(value >> shift);
}

std::string weightOf(std::string_view character) {
    // The zero at the end sorts a weight before longer ones that begin with it.
    return localeKey(lowerText(character)) + '\0';
}

const std::string& weightOfAscii(char character) {
    static const auto weights = [] {
        std::array<std::string, 128> all;
        for (size_t i = 1; i < all.size(); ++i) {
            const char text = char(i);
            all[i] = weightOf({&text, 1});
        }
        return all;
    }();
    return weights[size_t(character)];
}
} // namespace

std::string naturalKey(std::string_view name) {
    std::string key;
    key.reserve(name.size() * 6);
    for (size_t at = 0; at < name.size();) {
        size_t end = at;
        if (isDigit(name[at])) {
            while (end < name.size() && isDigit(name[end]))
                ++end;
            std::string_view digits = name.substr(at, end - at);
            digits.remove_prefix(std::min(digits.find_first_not_of('0'), digits.size()));
            key += weightOfAscii('0'); // sorts numbers among other characters where digits belong
            appendNumber(key, uint32_t(digits.size()));
            key += digits;
        } else {
            end = nextBorder(name, at);
            const std::string_view character = name.substr(at, end - at);
            key += name[at] > 0 ? weightOfAscii(name[at]) : weightOf(character);
        }
        at = end;
    }
    key += '\0';
    appendNumber(key, uint32_t(name.size())); // for names that differ only in leading zeros: fewer zeros come first
    return key;
}
