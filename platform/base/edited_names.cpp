#include "platform/base/edited_names.h"

#include <algorithm>
#include <vector>

#include "platform/base/text.h"

namespace {
struct Letter {
    char32_t code;
    std::string_view bytes;
    bool operator==(const Letter& other) const { return code == other.code; } // all invalid bytes are displayed alike
};

std::vector<Letter> lettersOf(std::string_view text) {
    std::vector<Letter> letters;
    for (size_t position = 0; position < text.size();) {
        const size_t begin = position;
        const char32_t code = nextCodePoint(text, position);
        letters.push_back({code, text.substr(begin, position - begin)});
    }
    return letters;
}
} // namespace

std::string editedName(std::string_view name, std::string_view text) {
    const std::vector<Letter> old = lettersOf(name);
    std::vector<Letter> letters = lettersOf(text);
    auto [from, to] = std::ranges::mismatch(old, letters);
    std::copy(old.begin(), from, letters.begin());
    auto fromEnd = old.end();
    auto toEnd = letters.end();
    while (from != fromEnd && to != toEnd && fromEnd[-1] == toEnd[-1])
        *--toEnd = *--fromEnd;
    // Between the unchanged beginning and end, each U+FFFD in the new text stands for the next invalid byte of the old
    // name.
    const auto isBad = [](const Letter& letter) { return letter.code == 0xFFFD; };
    for (; (to = std::find_if(to, toEnd, isBad)) != toEnd; ++to) {
        from = std::find_if(from, fromEnd, isBad);
        if (from == fromEnd) break;
        *to = *from++;
    }
    std::string result;
    for (const Letter& letter : letters)
        result += letter.bytes;
    return result;
}
