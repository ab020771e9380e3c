#include <algorithm>
#include <cctype>

#include "platform/base/text.h"

// Writes the number of digits in front of each number, so that localeKey() sorts them by their values. The dot of an
// ending becomes a sign below all others: otherwise, "Lake (1).jpg" would come before "Lake.jpg". Albums have names
// with two endings, like "Lake.jpg.lnk". Only a letter begins an ending, since folders are numbered like "1.1 Kitchen",
// which belongs behind "1 House".
std::string naturalKey(std::string_view name) {
    constexpr const char* digits = "0123456789";
    constexpr size_t sameWidth = 1000; // names have fewer digits
    std::string counted;
    for (size_t at = 0; at < name.size();) {
        const size_t number = std::min(name.find_first_of(digits, at), name.size());
        const size_t end = std::min(name.find_first_not_of(digits, number), name.size());
        const size_t first = std::min(name.find_first_not_of('0', number), end);
        counted += name.substr(at, number - at);
        if (number < end) counted.append(std::to_string(sameWidth + end - first)) += name.substr(first, end - first);
        at = end;
    }
    for (size_t dot = counted.find('.'); dot != counted.npos; dot = counted.find('.', dot + 1))
        if (std::isalpha(uint8_t(counted[dot + 1]))) counted[dot] = '\2';
    // For names that differ only in leading zeros: fewer zeros come first.
    return localeKey(counted).append(1, '\0').append(std::to_string(sameWidth + name.size())).append(name);
}
