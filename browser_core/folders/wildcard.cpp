#include "browser_core/folders/wildcard.h"

#include <string>
#include <vector>

#include "platform/base/searched_text.h"
#include "platform/base/text.h"

namespace {
std::u32string characters(std::string_view given) {
    const std::string text = searchedText(given);
    std::u32string all;
    for (size_t at = 0; at < text.size();)
        all += foldCase(nextCodePoint(text, at));
    return all;
}

// `begin` is the position of the "[". `end` receives the position behind the "]", or the end of the pattern if it is
// missing.
bool isInSet(const std::u32string& pattern, size_t begin, char32_t character, size_t& end) {
    size_t first = begin + 1;
    const bool negated = first < pattern.size() && pattern[first] == '!';
    first += negated;
    size_t last = first;
    while (last < pattern.size() && (pattern[last] != ']' || last == first))
        ++last;
    end = last < pattern.size() ? last + 1 : last;
    bool found = false;
    for (size_t i = first; i < last; ++i) {
        const bool isRange = i + 2 < last && pattern[i + 1] == '-' && pattern[i] < pattern[i + 2];
        found |= isRange ? character >= pattern[i] && character <= pattern[i + 2] : character == pattern[i];
        if (isRange) i += 2;
    }
    return found != negated;
}
} // namespace

bool matchesWildcard(std::string_view patternText, std::string_view nameText) {
    if (patternText == "*.*") return true; // accepts all files, also those without an extension
    const std::u32string pattern = characters(patternText), name = characters(nameText);
    size_t at = 0, position = 0;
    // The last "*" and the position that it has reached. If a character doesn't match, the "*" takes one more. It is
    // never necessary to go back to earlier ones.
    size_t starAt = std::u32string::npos, starPosition = 0;
    while (position < name.size() || at < pattern.size()) {
        if (at < pattern.size() && pattern[at] == '*') {
            starAt = at++;
            starPosition = position;
            continue;
        }
        if (at < pattern.size() && position < name.size()) {
            size_t next = at + 1;
            const bool fits = pattern[at] == '[' ? isInSet(pattern, at, name[position], next)
                                                 : pattern[at] == '?' || pattern[at] == name[position];
            if (fits) {
                at = next;
                ++position;
                continue;
            }
        }
        if (starAt == std::u32string::npos || starPosition >= name.size()) return false;
        at = starAt + 1;
        position = ++starPosition;
    }
    return true;
}
