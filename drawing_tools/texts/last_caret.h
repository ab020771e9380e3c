// Where somebody wrote last. An undo ends the tools of objects and starts them again, and he goes on where he was.
#pragma once

#include <algorithm>
#include <string>

struct LastCaret {
    const void* object = nullptr; // never followed
    std::string text;
    uint32_t place = 0;

    // In a text that has changed since: behind the change.
    uint32_t in(const std::string& now) const {
        const auto isInside = [&](size_t at) { return at < now.size() && (now[at] & 0xC0) == 0x80; }; // of a character
        if (now == text) return place;
        const size_t before = size_t(std::ranges::mismatch(text, now).in2 - now.begin());
        const size_t shorter = std::min(text.size(), now.size()) - before;
        size_t behind = 0;
        while (behind < shorter && text[text.size() - 1 - behind] == now[now.size() - 1 - behind])
            ++behind;
        size_t at = now.size() - behind;
        while (isInside(at))
            ++at;
        return uint32_t(at);
    }
};
